#include "destinations/sending_watch.h"

#include <utility>

#include "runtime/events.h"
#include "runtime/log.h"
#include "texts/amounts.h"
#include "texts/sending_texts.h"

namespace vardex {

SendingWatch::News SendingWatch::add(const SendResult& result, std::int64_t now) {
    using Outcome = SendResult::Outcome;
    if (result.outcome == Outcome::Stopped) return {};
    notBefore_ =
        result.outcome == Outcome::LoginRefused ? now + times_.afterRefusedLogin.count() : 0;
    const bool fails = !result.isSent(), isNews = std::exchange(isFailing_, fails) != fails;
    if (!fails) {
        if (!worksSince_) worksSince_ = now;
        return {.forLog = isNews};
    }
    if (worksSince_ && now - *worksSince_ >= times_.untilToldAgain.count()) isTold_ = false;
    worksSince_.reset();
    return {.forLog = isNews, .forUser = !std::exchange(isTold_, true)};
}

void SendingWatch::forget() {
    isFailing_ = isTold_ = false;
    worksSince_.reset();
    notBefore_ = 0;
}

void SendingWatch::report(const SendResult& result, const String& destination, EventQueue* events) {
    const News news = add(result, tickMs());
    if (news.forLog && result.isSent())
        writeLog(u"\"%1\" works again"_s.arg(destination));
    else if (news.forLog)
        writeLog(u"\"%1\" is not working: %2"_s.arg(destination, result.text));
    if (!events) return;
    if (news.forUser) {
        message_ =
            SendingTexts::destinationFails(destination, momentText(DateTime::now()), result.text);
        isMessageTrue_ = true;
        events->push(QueuedEvent(Events::message, message_));
    } else if (result.isSent() && std::exchange(isMessageTrue_, false)) {
        events->push(QueuedEvent(Events::messageOver, message_));
    } else if (news.forLog && !result.isSent()) {
        isMessageTrue_ = true;
        events->push(QueuedEvent(Events::messageAgain, message_));
    }
}

}  // namespace vardex

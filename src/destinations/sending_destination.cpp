#include "destinations/sending_destination.h"

#include <utility>

#include "texts/sending_texts.h"

namespace vardex {

SendingDestination::SendingDestination(const DestinationContext& context)
    : Destination(context), sender_(u"sending"_s, [this](Thread& thread) { run(thread); }) {}

void SendingDestination::startAgain() {
    Destination::startAgain();
    std::unique_lock guard(mutex_);
    const bool isWaiting = next_.has_value();
    guard.unlock();
    if (isWaiting) sender_.start();
}

void SendingDestination::send(const String& source, Sending sending) {
    replaceNext(Message{source, std::move(sending)});
    sender_.start();
    sender_.wake();
}

void SendingDestination::replaceNext(std::optional<Message> message) {
    const std::lock_guard guard(mutex_);
    std::swap(next_, message);
    if (message && message->isLate)
        watch_.lose(message->source, latestSettings().name(), SendingTexts::notInTime);
}

void SendingDestination::run(Thread& thread) {
    while (std::optional<Message> message = take(thread))
        if (const auto result = message->sending(thread.stopToken()))
            noteResult(*result, std::move(*message));
}

void SendingDestination::noteResult(const SendResult& result, Message message) {
    const std::lock_guard guard(mutex_);
    const bool isRefused = result.outcome == SendResult::Outcome::LoginRefused;
    SendResult told = result;
    told.isForLater = isRefused && !next_;
    if (!message.isLate || !watch_.knows(told))
        watch_.report(told, message.source, latestSettings().name());
    if (!isRefused) return;
    restsUntil_ = tickMs() + context().sendTimes.afterRefusedLogin.count();
    message.isLate = true;
    if (!next_) next_ = std::move(message);
}

std::optional<SendingDestination::Message> SendingDestination::take(Thread& thread) {
    while (!thread.isStopRequested()) {
        std::unique_lock guard(mutex_);
        const Milliseconds rest(restsUntil_ - tickMs());
        const bool isWaiting = next_.has_value();
        if (isWaiting && rest <= Milliseconds(0)) return std::exchange(next_, std::nullopt);
        guard.unlock();
        if (isWaiting)
            thread.pause(rest);
        else
            thread.pause();
    }
    return {};
}

void SendingDestination::onSettingsApplied() {
    const std::lock_guard guard(mutex_);
    watch_.forget();
    restsUntil_ = 0;
    sender_.wake();
}

void SendingDestination::onThreadEnd() {
    sender_.stopAndWait();
    replaceNext({});
}

}  // namespace vardex

#include "destinations/sending_destination.h"

#include <algorithm>
#include <utility>

#include "destinations/refused_logins.h"

namespace vardex {

/// An outage of hours must not end in hundreds of old e-mails. Of uploads, only the newest waits.
static constexpr std::size_t kMostLate = 5;

SendingDestination::SendingDestination(const DestinationContext& context)
    : Destination(context), sender_(u"sending"_s, [this](Thread& thread) { run(thread); }) {}

void SendingDestination::send(const String& source, Sending sending) {
    {
        const std::lock_guard guard(mutex_);
        next_ = {source, std::move(sending)};
    }
    sender_.start();
    sender_.wake();
}

void SendingDestination::run(Thread& thread) {
    while (std::optional<Message> message = take(thread))
        if (const auto result = message->sending(thread.stopToken()))
            noteResult(*result, std::move(*message));
}

void SendingDestination::noteResult(const SendResult& result, Message message) {
    using Outcome = SendResult::Outcome;
    const bool isCutOff = result.outcome == Outcome::Stopped && isFarewell();
    const std::lock_guard guard(mutex_);
    const String name = latestSettings().name();
    if (!isFarewell() && !late_.empty()) {  // an older picture must not replace a newer one
        watch_.lose(late_.back().source, name);
        late_.clear();
    }
    if (!message.isLate || !watch_.knows(result)) watch_.report(result, message.source, name);
    const SendTimes& times = context().sendTimes;
    const std::int64_t now = tickMs();
    // After an outage of twenty seconds, they arrive some twenty seconds later at the latest.
    const Milliseconds outage(now - watch_.failsSince());
    Milliseconds pause = std::min(times.betweenAttempts + outage, times.afterRefusedLogin);
    // While an account rests, no server is asked.
    if (result.outcome == Outcome::LoginRefused || result.outcome == Outcome::LoginLater)
        pause = times.afterRefusedLogin / 10;
    lateAt_ = result.isSent() ? 0 : now + pause.count();
    if (!result.isForLater && !isCutOff) return;
    if (late_.size() == kMostLate) {
        watch_.lose(late_.back().source, name);
        late_.pop_back();
    }
    message.isLate = true;
    late_.push_back(std::move(message));
}

std::optional<SendingDestination::Message> SendingDestination::take(Thread& thread) {
    while (!thread.isStopRequested()) {
        std::unique_lock guard(mutex_);
        const bool isWaiting = next_ || !late_.empty();
        const Milliseconds wait(next_ ? 0 : lateAt_ - tickMs());
        if (isWaiting && wait <= Milliseconds(0)) {
            if (next_) return std::exchange(next_, std::nullopt);
            Message newest = std::move(late_.back());
            late_.pop_back();
            return newest;
        }
        if (isEnding_) break;
        guard.unlock();
        if (isWaiting)
            thread.pause(wait);
        else
            thread.pause();
    }
    return {};
}

void SendingDestination::onSettingsApplied() {
    RefusedLogins::all().hurry();
    const std::lock_guard guard(mutex_);
    watch_.forget();
    lateAt_ = 0;
    sender_.wake();
}

void SendingDestination::onThreadEnd() {
    if (isFarewell()) {
        {
            const std::lock_guard guard(mutex_);
            isEnding_ = true;
            lateAt_ = 0;
        }
        sender_.wake();
        sender_.waitEnd(farewell());
    }
    sender_.stopAndWait();
    if (next_ && isFarewell()) late_.push_back(std::move(*next_));
    if (!late_.empty()) watch_.lose(late_.back().source, latestSettings().name());
}

}  // namespace vardex

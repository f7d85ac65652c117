#include "destinations/sending_destination.h"

#include <utility>

namespace vardex {

SendingDestination::SendingDestination(const DestinationContext& context)
    : Destination(context),
      watch_(context.sendTimes),
      sender_(u"sending"_s, [this](Thread& thread) { run(thread); }) {}

void SendingDestination::send(const String& source, Sending sending) {
    {
        const std::lock_guard guard(mutex_);
        next_ = std::move(sending);
        sourceName_ = source;
    }
    sender_.start();
    sender_.wake();
}

void SendingDestination::run(Thread& thread) {
    while (const Sending sending = take(thread)) {
        const std::optional<SendResult> result = sending(thread.stopToken());
        if (result) report(*result);
    }
}

void SendingDestination::report(const SendResult& result) {
    const std::lock_guard guard(mutex_);
    watch_.report(result, sourceName_, latestSettings().name());
}

SendingDestination::Sending SendingDestination::take(Thread& thread) {
    while (!thread.isStopRequested()) {
        std::unique_lock guard(mutex_);
        if (isEnding_) break;
        const bool isWaiting = next_ != nullptr;
        const Milliseconds wait(watch_.notBefore() - tickMs());
        if (isWaiting && wait <= Milliseconds(0)) return std::exchange(next_, nullptr);
        guard.unlock();
        if (isWaiting)
            thread.pause(wait);
        else
            thread.pause();
    }
    return {};
}

void SendingDestination::onSettingsApplied() {
    const std::lock_guard guard(mutex_);
    // The waiting one still has the login that was refused.
    if (watch_.notBefore() > tickMs()) next_ = nullptr;
    watch_.forget();
}

void SendingDestination::onThreadEnd() {
    {
        const std::lock_guard guard(mutex_);
        isEnding_ = true;
    }
    sender_.wake();
    sender_.waitEnd(farewell());
    sender_.stopAndWait();
}

}  // namespace vardex

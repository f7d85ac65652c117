#include "destinations/sms_queue.h"

#include <utility>

#include "runtime/log.h"
#include "texts/sending_texts.h"

namespace vardex {

SmsQueue::SmsQueue(const SendTimes& times)
    : times_(times), thread_(u"sms"_s, [this](Thread& thread) { run(thread); }) {}

void SmsQueue::startAgain() {
    const std::lock_guard guard(mutex_);
    if (isRestored_) thread_.start();
}

void SmsQueue::applySettings(const SmsQueueSettings& settings) {
    {
        const std::lock_guard guard(mutex_);
        limits_.set(settings.perHour(), settings.perDay());
        if (!std::exchange(isRestored_, true)) limits_.restore(settings, DateTime::now(), tickMs());
    }
    thread_.start();
}

void SmsQueue::storeState(SmsQueueSettings& settings) const {
    const std::lock_guard guard(mutex_);
    if (isRestored_) limits_.store(settings, DateTime::now(), tickMs());
}

void SmsQueue::finish() {
    std::unique_lock guard(mutex_);
    isRestored_ = false;  // another instance may continue meanwhile
    const bool isIdle = queue_.empty();
    guard.unlock();
    if (isIdle) return thread_.stopAndWait();
    Background::run([this](const StopToken&) {
        if (thread_.waitEnd(times_.mailFarewell)) return;
        std::unique_lock now(mutex_);
        if (isRestored_) return;  // this instance continues after all
        now.unlock();
        thread_.stopAndWait();
    });
}

void SmsQueue::push(const Sms& sms, const String& source, const String& destination) {
    const std::lock_guard guard(mutex_);
    if (!isRestored_) return;  // it has stopped
    if (const Text* missing = sms.missing())
        return watches_[{source, destination}].report({SendResult::Outcome::Incomplete, *missing},
                                                      source, destination);
    const bool isFull = limits_.left(tickMs()) == 0;
    if (isFull && !std::exchange(isFull_, isFull))
        writeLog(u"\"%1\": no more SMS for now, their limit is reached"_s.arg(destination));
    isFull_ = isFull;
    if (isFull) return;
    limits_.count(tickMs());
    queue_.push_back({sms, source, destination});
    thread_.start();  // the system may have refused it until now
    thread_.wake();
}

void SmsQueue::forgetFailures() {
    const std::lock_guard guard(mutex_);
    for (auto& [destination, watch] : watches_) watch.forget();
}

void SmsQueue::run(Thread& thread) {
    std::unique_lock guard(mutex_);
    while (!thread.isStopRequested() && (isRestored_ || !queue_.empty())) {
        const bool isWaiting = !queue_.empty();
        guard.unlock();
        if (isWaiting)
            sendFirst(thread.stopToken());
        else
            thread.pause();
        guard.lock();
    }
    for (const auto& [sms, source, destination] : std::exchange(queue_, {}))
        watches_[{source, destination}].lose(source, destination, SendingTexts::smsNotInTime);
}

void SmsQueue::sendFirst(const StopToken& stop) {
    std::unique_lock guard(mutex_);
    const Waiting next = queue_.front();
    guard.unlock();

    SendResult result = SmsSender::send(next.sms, stop, times_);
    if (result.outcome == SendResult::Outcome::Stopped) return;
    result.isForLater = false;  // each SMS gets one attempt
    guard.lock();
    queue_.pop_front();
    watches_[{next.source, next.destination}].report(result, next.source, next.destination);
    guard.unlock();
    pause(stop, times_.betweenSms);
}

}  // namespace vardex

#pragma once

#include <deque>
#include <mutex>

#include "actions/sending_watch.h"
#include "actions/sms_limits.h"
#include "actions/sms_sender.h"

namespace vardex {

class EventQueue;

/// Sends the SMS of all destinations, one after the other and within the limits.
class SmsQueue {
public:
    explicit SmsQueue(EventQueue* events, const SendTimes& times = {});

    /// Starts, with what has left before as the settings say.
    void applySettings(const SmsQueueSettings& settings);
    void storeState(SmsQueueSettings& settings) const;
    /// What still waits is lost.
    void stopAndWait();

    /// For the destinations' threads: never waits. What the limits leave no room for is dropped at
    /// once, since nobody wants to hear of a burglar an hour later.
    void push(const Sms& sms, const String& destination);
    /// Somebody has set up a destination anew.
    void forgetFailures();

private:
    struct Waiting {
        Sms sms;
        String destination;
    };
    void run(Thread& thread);
    void sendFirst(const StopToken& stop);

    EventQueue* const events_;
    const SendTimes times_;
    mutable std::mutex mutex_;
    std::deque<Waiting> queue_;
    SmsLimits limits_;
    SendingWatch watch_;
    bool isRestored_ = false, isFull_ = false;
    Thread thread_;
};

}  // namespace vardex

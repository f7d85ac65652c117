#pragma once

#include <optional>

#include "net/sending.h"

namespace vardex {

/// Remembers how the sending of one destination goes, and decides who hears of it. Times in
/// milliseconds.
class SendingWatch {
public:
    explicit SendingWatch(const SendTimes& times) : times_(times) {}

    struct News {
        bool forLog = false;   ///< it begins to fail, or works again
        bool forUser = false;  ///< it begins to fail, and they do not know yet
    };
    News add(const SendResult& result, std::int64_t now);

    /// When the server may be asked again: one that has refused the login not at once.
    std::int64_t notBefore() const { return notBefore_; }
    /// Somebody has set the destination up anew.
    void forget();

private:
    const SendTimes times_;
    bool isFailing_ = false, isTold_ = false;
    std::optional<std::int64_t> worksSince_;
    std::int64_t notBefore_ = 0;
};

class EventQueue;

/// Carries the news out; to the log only when there are no events.
void tellOfSending(const SendingWatch::News& news, const String& destination,
                   const SendResult& result, EventQueue* events);

}  // namespace vardex

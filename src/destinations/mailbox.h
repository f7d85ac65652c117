#pragma once

#include <algorithm>
#include <optional>

#include "net/sending.h"

namespace vardex {

/// When a mailbox may be asked again that has not taken an e-mail. Times are ticks.
class Mailbox {
public:
    /// The result of an e-mail, and when that failed first.
    void note(const SendResult& result, std::int64_t failsSince, std::int64_t now,
              const SendTimes& times);
    /// Everything is worth a try.
    void endPauses() { loginAt_ = retryAt_ = 0; }

    /// For a new e-mail: only a login that is refused, or cut off, holds it up.
    std::int64_t opensAt() const { return loginAt_; }
    /// For one that has failed.
    std::int64_t opensAgainAt() const { return std::max(loginAt_, retryAt_); }
    /// Until this is known, one e-mail should try it for all.
    bool isLoginRight() const { return isLoginRight_; }
    /// The last answer to the login, if that was no success.
    const std::optional<SendResult>& refusal() const { return refusal_; }

private:
    void noteRefusal(const SendResult& result, std::int64_t now, const SendTimes& times);

    bool isLoginRight_ = false;
    std::optional<SendResult> refusal_;
    Milliseconds loginPause_{0};
    std::int64_t loginAt_ = 0, retryAt_ = 0, failsSince_ = 0;
};

}  // namespace vardex

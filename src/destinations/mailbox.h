#pragma once

#include <algorithm>
#include <optional>

#include "net/sending.h"

namespace vardex {

/// What is known about a mailbox from the e-mails that it has taken, and not taken: when it may be
/// asked again, and how much it can take. Times are ticks.
class Mailbox {
public:
    /// The result of an e-mail.
    void note(const SendResult& result, const SendTimes& times, std::int64_t now);
    /// The server has accepted the login of an e-mail that is still under way.
    void noteLogin();
    /// Everything is worth a try.
    void endPauses() { loginAt_ = retryAt_ = 0; }

    /// For a new e-mail: only a login that is refused, or cut off, holds it up.
    std::int64_t opensAt() const { return loginAt_; }
    /// For one that has failed.
    std::int64_t opensAgainAt() const { return std::max(loginAt_, retryAt_); }
    /// Until this is known, one e-mail should try it for all.
    bool isLoginRight() const { return isLoginRight_; }
    /// Why no e-mail leaves at the moment.
    const std::optional<SendResult>& trouble() const { return trouble_; }
    /// When it took the last one.
    std::int64_t sentAt() const { return sentAt_; }

    /// More bytes of pictures do not get through. Each ten minutes, twice as many may be tried.
    void limit(qsizetype bytes, std::int64_t now);
    qsizetype mostBytes(std::int64_t now) const;

private:
    bool isLoginRight_ = false;
    Milliseconds loginPause_{0};
    std::int64_t loginAt_ = 0, retryAt_ = 0, failsSince_ = 0, sentAt_ = 0;
    std::optional<SendResult> trouble_;
    std::optional<qsizetype> limit_;
    std::int64_t limitedAt_ = 0;
};

}  // namespace vardex

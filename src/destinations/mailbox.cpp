#include "destinations/mailbox.h"

#include <limits>

namespace vardex {

using Outcome = SendResult::Outcome;

void Mailbox::note(const SendResult& result, const SendTimes& times, std::int64_t now) {
    const Milliseconds minute = times.afterRefusedLogin, longest = 10 * minute;
    const bool isRefused = result.outcome == Outcome::LoginRefused;
    if (result.isSent()) {
        trouble_.reset();
        retryAt_ = failsSince_ = 0;
        sentAt_ = now;
    } else if (isRefused || result.outcome == Outcome::LoginCutOff) {
        if (now < loginAt_) return;  // two that tried it at the same time had the same answer
        if (isRefused)
            loginPause_ = loginPause_ < minute ? minute : longest;
        else  // some servers hang up on a wrong password, others at any time
            loginPause_ = std::clamp(3 * loginPause_, times.betweenAttempts, longest);
        isLoginRight_ = false;
        loginAt_ = now + loginPause_.count();
        trouble_ = result;
    } else if (result.isForLater) {
        if (failsSince_ == 0) failsSince_ = now;
        // A tenth of the outage, so that all arrive soon after its end.
        const Milliseconds outage(now - failsSince_);
        retryAt_ = now + std::min(times.betweenAttempts + outage / 10, minute).count();
        if (result.outcome == Outcome::Unreachable && !result.isTooLarge) trouble_ = result;
    }
}

void Mailbox::noteLogin() {
    isLoginRight_ = true;
    loginPause_ = {};
    trouble_.reset();
}

void Mailbox::limit(qsizetype bytes, std::int64_t now) {
    limit_ = bytes;
    limitedAt_ = now;
}

qsizetype Mailbox::mostBytes(std::int64_t now) const {
    constexpr std::int64_t kTenMinutes = 600'000, kMostSteps = 20;
    if (!limit_) return std::numeric_limits<qsizetype>::max();
    return *limit_ << std::min((now - limitedAt_) / kTenMinutes, kMostSteps);
}

}  // namespace vardex

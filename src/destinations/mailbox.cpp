#include "destinations/mailbox.h"

#include <algorithm>

namespace vardex {

using Outcome = SendResult::Outcome;

void Mailbox::note(const SendResult& result, std::int64_t failsSince, std::int64_t now,
                   const SendTimes& times) {
    if (result.isSent() || result.isTooLarge) {  // the login comes before the content
        isLoginRight_ = true;
        refusal_.reset();
        loginPause_ = {};
    }
    if (result.isSent()) {
        retryAt_ = failsSince_ = 0;
    } else if (result.outcome == Outcome::LoginRefused || result.outcome == Outcome::LoginCutOff) {
        noteRefusal(result, now, times);
    } else if (result.isForLater) {
        if (failsSince_ == 0) failsSince_ = now;
        // A tenth of the outage, so that all arrive soon after its end. An e-mail that fails alone,
        // such as to a full mailbox, counts its own time.
        const Milliseconds outage(now - std::min(failsSince_, failsSince));
        retryAt_ =
            now + std::min(times.betweenAttempts + outage / 10, times.afterRefusedLogin).count();
    }
}

void Mailbox::noteRefusal(const SendResult& result, std::int64_t now, const SendTimes& times) {
    if (now < loginAt_) return;  // two that tried it at the same time had the same answer
    const Milliseconds first = times.afterRefusedLogin, longest = 10 * first;
    if (result.outcome == Outcome::LoginRefused)
        loginPause_ = loginPause_ < first ? first : longest;
    else  // some servers hang up on a wrong password, others at any time
        loginPause_ = std::clamp(3 * loginPause_, times.betweenAttempts, longest);
    isLoginRight_ = false;
    refusal_ = result;
    loginAt_ = now + loginPause_.count();
}

}  // namespace vardex

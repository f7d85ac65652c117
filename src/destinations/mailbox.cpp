#include "destinations/mailbox.h"

namespace vardex {

using Outcome = SendResult::Outcome;

/// The pictures of others may be a little larger.
static qsizetype withRoom(qsizetype bytes) { return bytes + bytes / 4; }

void GrowingPause::extend(const SendTimes& times, std::int64_t now) {
    if (since_ == 0) since_ = now;
    const Milliseconds pause = times.betweenAttempts + Milliseconds(now - since_) / 10;
    end_ = now + std::min(pause, times.afterRefusedLogin).count();
}

void Mailbox::note(const SendResult& result, std::int64_t now) {
    const Milliseconds minute = times_.afterRefusedLogin, longest = 10 * minute;
    const bool isRefused = result.outcome == Outcome::LoginRefused,
               isNotNow = result.outcome == Outcome::LoginNotNow;
    if (result.isSent()) {
        endPauses();
        noteLogin();
    } else if (isRefused || isNotNow || result.outcome == Outcome::LoginCutOff) {
        if (now < loginAt_) return;  // two that tried it at the same time had the same answer
        // Some servers refuse a right password while another e-mail is logged in. Some hang up on a
        // wrong one, others at any time.
        if (isRefused && !isLoginRight_)
            loginPause_ = loginPause_ < minute ? minute : longest;
        else
            loginPause_ =
                std::clamp(3 * loginPause_, times_.betweenAttempts, isNotNow ? minute : longest);
        isLoginRight_ = false;
        loginAt_ = now + loginPause_.count();
        trouble_ = result;
    } else if (result.isForLater) {
        pause_.extend(times_, now);
        if (!result.isTooLarge) trouble_ = result;
    }
}

void Mailbox::noteLogin() {
    isLoginRight_ = true;
    loginPause_ = {};
    trouble_.reset();
}

void Mailbox::endPauses() {
    pause_ = {};
    loginAt_ = 0;
}

void Mailbox::noteArrival(qsizetype bytes) { limit_ = std::max(limit_, withRoom(bytes)); }

void Mailbox::limit(qsizetype bytes, std::int64_t now) {
    limit_ = std::min(withRoom(bytes), mostBytes(now));
    limitedAt_ = now;
}

qsizetype Mailbox::mostBytes(std::int64_t now) const {
    constexpr std::int64_t kMostSteps = 20;
    const std::int64_t minute = times_.afterRefusedLogin.count();
    return limit_ << std::min((now - limitedAt_) / minute, kMostSteps);
}

}  // namespace vardex

#include "destinations/refused_logins.h"

#include "runtime/thread.h"

namespace vardex {

RefusedLogins& RefusedLogins::all() {
    static RefusedLogins& logins =
        *new RefusedLogins;  // never destroyed: senders may outlive main()
    return logins;
}

SendResult RefusedLogins::send(const StringList& account, const Rest& rest,
                               const std::function<SendResult()>& sending) {
    using Outcome = SendResult::Outcome;
    const std::int64_t begin = tickMs();
    {
        const std::lock_guard guard(mutex_);
        if (const auto known = refused_.find(account); known != refused_.end()) {
            if (begin < known->second.until) return known->second.answer;
            known->second.until = begin + rest.first.count();
        }
    }
    SendResult result = sending();
    const std::lock_guard guard(mutex_);
    if (result.outcome != Outcome::LoginRefused && result.outcome != Outcome::LoginLater) {
        refused_.erase(account);
        return result;
    }
    result.isForLater = true;
    Refused& refused = refused_[account];
    // Destinations that asked at the same time had the same answer.
    const bool isNew = result.outcome == Outcome::LoginRefused && refused.at <= begin;
    if (isNew) ++refused.times;
    refused.at = tickMs();
    refused.until = refused.at + (refused.times > 1 ? rest.later : rest.first).count();
    refused.answer = result;
    return result;
}

void RefusedLogins::hurry() {
    const std::lock_guard guard(mutex_);
    for (auto& [account, refused] : refused_) refused.until = 0;
}

}  // namespace vardex

#pragma once

#include <functional>
#include <map>
#include <mutex>

#include "net/sending.h"

namespace vardex {

/// The accounts whose login a server has refused. All destinations with the same account share
/// them: several cameras often use one mailbox, and many providers lock it after a few wrong
/// passwords.
class RefusedLogins {
public:
    static RefusedLogins& all();

    /// How long an account rests after the first refusal, and after each later one.
    struct Rest {
        Milliseconds first, later;
    };
    /// Sends something with this account: its server, user name and password. While the account
    /// rests, the server is not asked, and its last refusal counts. Then one destination tries it
    /// for all.
    SendResult send(const StringList& account, const Rest& rest,
                    const std::function<SendResult()>& sending);
    /// The user has changed a destination: each account is worth a try.
    void hurry();

private:
    struct Refused {
        SendResult answer;
        int times = 0;
        std::int64_t at = 0, until = 0;
    };
    std::mutex mutex_;
    std::map<StringList, Refused> refused_;
};

}  // namespace vardex

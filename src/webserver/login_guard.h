#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

#include "webserver/http_connection.h"

namespace vardex {

/// Makes guessing the log-in slow. After ten different wrong ones from an address, each further one
/// from there first waits its turn, and is compared only then. The right one ends that.
class LoginGuard {
public:
    /// Whether `isRight` says so. `login` is what was tried, in any form that tells one from
    /// another.
    bool admits(const String& address, const ByteString& login, HttpConnection& connection,
                const std::function<bool()>& isRight);

private:
    struct Guesser;
    using GuesserPtr = std::shared_ptr<Guesser>;
    GuesserPtr guesser(const String& address);
    bool waitTurn(Guesser& guesser, HttpConnection& connection);
    void noteWrong(const String& address, const ByteString& login);

    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::map<String, GuesserPtr> guessers_;
    std::optional<std::int64_t> loggedAt_;
};

}  // namespace vardex

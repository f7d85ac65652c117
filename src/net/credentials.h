#pragma once

#include "runtime/text.h"

namespace vardex {

/// A user name and a password, as people write them: nothing is encoded.
struct Credentials {
    String user, password;

    bool isEmpty() const { return user.isEmpty() && password.isEmpty(); }
    bool isComplete() const { return !user.isEmpty() && !password.isEmpty(); }
    bool operator==(const Credentials&) const = default;
    /// The same, but takes the same time wherever they differ: for logins that strangers try.
    bool equal(const Credentials& other) const;
};

}  // namespace vardex

#include "net/credentials.h"

#include "runtime/bytes.h"

namespace vardex {

bool Credentials::equal(const Credentials& other) const {
    const bool sameUser = equalConstantTime(toByteString(user), toByteString(other.user));
    const bool samePassword =
        equalConstantTime(toByteString(password), toByteString(other.password));
    return sameUser && samePassword;
}

}  // namespace vardex

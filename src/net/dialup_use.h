#pragma once

namespace vardex {

/// Held by whoever needs a line to the internet, for as long as it is needed. Nothing dials yet:
/// the line is there or it is not.
class DialupUse {
public:
    DialupUse() {}  // not defaulted: an object that is only held is no unused variable
    DialupUse(const DialupUse&) = delete;
    DialupUse& operator=(const DialupUse&) = delete;
};

}  // namespace vardex

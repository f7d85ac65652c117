#pragma once

#include <memory>

#include "runtime/thread.h"

namespace vardex {

class DialupKeeper;

/// Held by whoever needs a line to the internet, for as long as it is needed. Dials when the user
/// wants that and no line is up, and waits for it; the work goes on whether there is one or not.
class DialupUse {
public:
    /// `host`: who is to be reached, if it is known. One in this house needs no line.
    explicit DialupUse(const String& host = {}, const StopToken& stop = {});
    ~DialupUse();
    DialupUse(const DialupUse&) = delete;
    DialupUse& operator=(const DialupUse&) = delete;

    /// Who dials from now on; null: nobody.
    static void dialWith(std::shared_ptr<DialupKeeper> keeper);

private:
    std::shared_ptr<DialupKeeper> keeper_;  ///< null when no line is needed
};

}  // namespace vardex

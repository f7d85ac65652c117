#pragma once

#include <memory>

#include "runtime/text.h"

namespace vardex {

struct Power {
    virtual ~Power() = default;
    /// Restarts the computer after that time; false when the system refuses.
    virtual bool scheduleReboot(int seconds) = 0;
    /// As long as the result exists, the desktop does not suspend a computer that nobody uses. It
    /// shows people the reason. Does not wait for the desktop.
    virtual std::shared_ptr<void> keepAwake(const String& reason) = 0;
};

std::unique_ptr<Power> makePower();

}  // namespace vardex

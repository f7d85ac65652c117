#pragma once

#include <memory>

namespace vardex {

struct Power {
    virtual ~Power() = default;
    /// Restarts the computer after that time; false when the system refuses.
    virtual bool scheduleReboot(int seconds) = 0;
};

std::unique_ptr<Power> makePower();

}  // namespace vardex

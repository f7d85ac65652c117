#pragma once

#include <functional>

#include "platform/linux/own_bus.h"
#include "runtime/thread.h"

namespace vardex {

/// Asks the desktop's portal whether the desktop is dark, and again after each change. Without an
/// answer, everything stays as it is.
class PortalColours {
public:
    /// `tell` is called on a thread of its own, with each change; at first, the desktop counts as
    /// light. `retry` is the pause after a question without an answer.
    explicit PortalColours(std::function<void(bool isDark)> tell,
                           OwnBus::Connect connect = OwnBus::ofSession,
                           Milliseconds retry = std::chrono::minutes(1));

private:
    void follow(const StopToken& stop);

    const std::function<void(bool)> tell_;
    const OwnBus::Connect connect_;
    const Milliseconds retry_;
    Thread thread_;
};

}  // namespace vardex

#pragma once

#include "platform/linux/own_bus.h"
#include "runtime/thread.h"

namespace vardex {

/// As long as it exists, the desktop does not suspend a computer that nobody uses. The screen still
/// goes dark and locks, and people can still suspend the computer, or close its lid.
///
/// A service begins before anybody has logged in, so it waits for the desktop's portal. It never
/// starts it: a portal that begins before its desktop does not work there.
class AwakeDesktop {
public:
    /// `retry` is the pause after a refusal.
    explicit AwakeDesktop(const String& reason, OwnBus::Connect connect = OwnBus::ofSession,
                          Milliseconds retry = std::chrono::minutes(1));

private:
    void ask(const StopToken& stop);

    const String reason_;
    const OwnBus::Connect connect_;
    const Milliseconds retry_;
    Thread thread_;
};

}  // namespace vardex

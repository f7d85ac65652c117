#pragma once

#include <functional>

namespace vardex {

/// What has to happen before the program replaces itself by a new process. On the GUI thread only.
class RestartHooks {
public:
    /// Added once, however often; `owner` only tells the hooks apart.
    static void add(const void* owner, std::function<void()> hook);
    static void remove(const void* owner);
    /// The last added hook first.
    static void callAll();

    /// Ends the event loop with this code; what follows the loop then replaces the program.
    static constexpr int kExitCode = 75;
    static void restart();
};

}  // namespace vardex

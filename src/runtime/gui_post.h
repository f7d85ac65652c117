#pragma once

#include <functional>
#include <memory>

namespace vardex {

/// Runs the function on the GUI thread, soon, in the order of the calls. The caller never waits:
/// the GUI thread may just be waiting for it to stop. Works without any window; dropped when the
/// event loop has ended for good.
void postToGui(std::function<void()> function);

/// A function for later that does nothing once the owner's token is gone. Both on the GUI thread.
template <class Function>
auto whileAlive(const std::weak_ptr<void>& token, Function function) {
    return [token, function = std::move(function)](const auto&... arguments) {
        if (!token.expired()) function(arguments...);
    };
}

/// True on the thread that widgets and the settings tree belong to.
bool isGuiThread();

}  // namespace vardex

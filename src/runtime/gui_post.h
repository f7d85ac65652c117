#pragma once

#include <functional>

namespace vardex {

/// Runs the function on the GUI thread, soon, in the order of the calls. The caller never waits:
/// the GUI thread may just be waiting for it to stop. Works without any window; dropped when the
/// event loop has ended for good.
void postToGui(std::function<void()> function);

/// True on the thread that widgets and the settings tree belong to.
bool isGuiThread();

}  // namespace vardex

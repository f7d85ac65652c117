#pragma once

#include <functional>
#include <memory>

namespace vardex {

/// As long as the result exists, the GUI thread hears whether the desktop is dark: after each
/// change, such as at sunset, and soon after the beginning if it is. Does not wait for the desktop.
std::shared_ptr<void> followDesktopColours(std::function<void(bool isDark)> tell);

}  // namespace vardex

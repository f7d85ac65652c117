#pragma once

namespace vardex {

/// Gives every window of the program its style and colours, and Qt's own dialogs the current
/// language. The font stays what the desktop has chosen. Call it once at start, and again after the
/// language has changed.
void applyLook();

}  // namespace vardex

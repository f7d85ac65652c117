#pragma once

namespace vardex {

/// Some window managers report a wrong position for a new window. Then drop-down lists open away
/// from their fields, and the window does not return to where it was left. This makes Qt use the
/// true position. Call it once, after creating the application.
void correctWindowPlaces();

}  // namespace vardex

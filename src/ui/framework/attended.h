#pragma once

namespace vardex {

/// Whether somebody can see a window: not without a display, as a service or after a hidden start.
/// Nothing waits for an answer then: a message goes to the log and to standard error and counts as
/// answered with its default, and a dialog as cancelled.
bool isAttended();
void setAttended(bool attended);

}  // namespace vardex

#pragma once

#include "platform/processes.h"

namespace vardex {

/// Runs the commands that the user wants before a watch begins. Waits for their end, since they may
/// connect the drive for the recordings; if that takes longer than the limit, they go on in the
/// background. False if the program was asked to end in the meantime.
bool runStartCommands(Processes& processes, const String& commands,
                      Milliseconds limit = std::chrono::seconds(10));

}  // namespace vardex

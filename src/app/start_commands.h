#pragma once

#include "platform/processes.h"

namespace vardex {

/// Runs the commands that the user wants at every start, without waiting for them.
void runStartCommands(Processes& processes, const String& commands);

}  // namespace vardex

#pragma once

#include "platform/processes.h"

namespace vardex {

/// Runs the shell script that the user wrote for the program's start, and does not wait for it.
void runPrerunAction(Processes& processes, const String& script);

}  // namespace vardex

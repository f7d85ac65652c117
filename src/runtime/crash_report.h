#pragma once

#include "runtime/text.h"

namespace vardex {

/// From now on a fatal signal leaves a report in the log before it ends the program: when and what
/// happened, the version, the system, and the calls that led there.
void installCrashReport(const String& logPath);

}  // namespace vardex

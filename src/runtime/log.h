#pragma once

#include "runtime/text.h"

namespace vardex {

/// One line in the program's log: date, time, process, thread, text. Control characters are escaped
/// and further lines indented, so that nothing from outside can look like a line of ours.
/// Never log a password, or an address that may hold one.
void writeLog(const String& text);

/// As writeLog, but only while the debug log is switched on.
void logDebug(const String& text);
void setDebugLog(bool on);
bool isDebugLogOn();

/// Where the log goes; before the first call it goes to standard error only.
void setLogPath(const String& path);
/// From now on each line also goes to standard error, which is where a service's journal comes
/// from. It has a clock of its own.
void showLog();
bool isLogShown();

}  // namespace vardex

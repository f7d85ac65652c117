#pragma once

#include "platform/service_control.h"

namespace vardex {

/// The process becomes the program that is installed now, with the arguments of its own start. Once
/// everything is stored and has stopped; `ended` is false when something still hangs in a driver.
/// Comes back only when no program starts; the exit code then.
int replaceProgram(bool ended, ServiceControl& services);

}  // namespace vardex

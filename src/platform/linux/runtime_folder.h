#pragma once

#include "runtime/text.h"

namespace vardex {

/// The folder for what lives only while the user is logged in: locks, sockets, notes from one
/// instance to the next. Only this user can enter it. Empty when there can be none.
String runtimeFolder();

}  // namespace vardex

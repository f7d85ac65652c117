#pragma once

#include "runtime/text.h"

namespace vardex {

/// The folders under which memory sticks, cards and other removable disks can be found now. Asks
/// none of the disks.
StringList removableDisks(const String& mountTable = u"/proc/self/mounts"_s);

}  // namespace vardex

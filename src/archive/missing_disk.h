#pragma once

#include "runtime/text.h"

namespace vardex {

/// Whether the folder belongs on a disk that the system knows but has not mounted. What is written
/// there now would fill the system's disk, and be hidden as soon as the right one is back. The
/// lists are those of fstab(5).
bool isOnMissingDisk(const String& folder, const String& known = u"/etc/fstab"_s,
                     const String& mounted = u"/proc/self/mounts"_s);

}  // namespace vardex

#pragma once

#include "runtime/text.h"

namespace vardex {

/// Whether the user may write there. Not for root: it may write everywhere, which says nothing.
bool isOwnFolder(const String& folder);

/// Whether the path belongs on a disk that the system expects, but has not mounted. Nothing may
/// begin there: it would fill the system's disk, and be hidden as soon as the right one is back.
///
/// Expected are the disks in fstab(5), and those that the desktop mounts for this user: without its
/// disk, nothing below /media/USER is the user's own. Whether a mounted disk responds is another
/// question, see DiskQuestion.
bool isDiskMissing(const String& path, const String& expected = u"/etc/fstab"_s,
                   const String& mounted = u"/proc/self/mounts"_s,
                   bool (*isOwn)(const String& folder) = isOwnFolder);

}  // namespace vardex

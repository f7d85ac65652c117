#pragma once

#include "runtime/text.h"

namespace vardex {

/// Removes the folder when it is empty, and then each folder above it that became empty, inside the
/// archive's two kinds only. Spares what somebody changed in the last two minutes: a recording may
/// be about to begin there.
void removeEmptyFoldersUpwards(const String& folder);

}  // namespace vardex

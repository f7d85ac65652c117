#pragma once

#include "app/updates/installation.h"

namespace vardex {

/// Takes an installed program out of the desktop's start menu, into which "cmake --install" has put
/// it: the entry and its icons.
void removeFromStartMenu(const Installation& installation);

}  // namespace vardex

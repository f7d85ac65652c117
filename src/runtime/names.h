#pragma once

#include "runtime/name.h"
#include "runtime/settings_kinds.h"
#include "texts/commands.h"

// Passes on until the windows include what they use.

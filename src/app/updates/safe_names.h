#pragma once

#include "runtime/text.h"

namespace vardex {

/// Whether every name, of those that come from outside, leads to a file of its own inside the
/// folder that it is put into.
bool areSafeNames(const StringList& names);

}  // namespace vardex

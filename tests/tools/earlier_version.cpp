#include "runtime/version.h"

namespace vardex {

/// Linked into a program, it makes it one that the built version is an update for.
const char* programVersion() { return "0.1"; }
const char* buildDate() { return "2020-01-01"; }

}  // namespace vardex

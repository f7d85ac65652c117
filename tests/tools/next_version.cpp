#include "runtime/version.h"

namespace vardex {

/// Newer than every version that will ever be.
const char* programVersion() { return "9999.1"; }
const char* buildDate() { return "9999-12-31"; }

}  // namespace vardex

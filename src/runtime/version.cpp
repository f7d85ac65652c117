#include "runtime/version.h"

namespace vardex {

const char* programVersion() { return VARDEX_VERSION; }
const char* buildDate() { return __DATE__; }

}  // namespace vardex

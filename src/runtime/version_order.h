#pragma once

#include "runtime/text.h"

namespace vardex {

/// Whether the offered version comes after the installed one: "1.10" after "1.9", "1.2.1" after
/// "1.2", "2.5b" after "2.5a".
bool isNewerVersion(const String& installed, const String& offered);

}  // namespace vardex

#pragma once

#include "runtime/text.h"

namespace vardex {

/// The text of the first element at such a path, "status/code", in a service's answer; empty if
/// there is none, or if it holds more than text. Anything before the answer's first element is
/// ignored.
String elementText(const String& answer, const String& path);

}  // namespace vardex

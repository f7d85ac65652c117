#pragma once

#include "runtime/text.h"

namespace vardex {

/// The text of the first element that stands at the end of such a path, "status/code", in what a
/// service has answered; empty when there is none, or when it is not only text. The answer may have
/// anything in front of its first element.
String elementText(const String& answer, const String& path);

}  // namespace vardex

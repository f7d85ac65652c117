#pragma once

#include "runtime/text.h"

/// What messages to telephones and mail boxes need of a text.
namespace vardex {

bool hasNonLatin1(const String& text);
/// What a telephone dials: digits and "+".
String keepAllowedChars(const String& text);
/// One line without control characters and without blanks side by side or at the ends.
String sanitizeText(const String& text);

}  // namespace vardex

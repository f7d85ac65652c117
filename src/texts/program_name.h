#pragma once

#include "runtime/name.h"

namespace vardex {

/// On every message box, and before the title of every dialog.
inline constexpr Name programName{u"Vardex"};
/// Between the program's name and a title.
inline constexpr Name captionSeparator{u" - "};
/// "Vardex - title"
inline String windowCaption(const String& title) { return programName + captionSeparator + title; }

}  // namespace vardex

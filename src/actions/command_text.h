#pragma once

#include "runtime/text.h"

namespace vardex {

/// A command as the user wrote it, taken apart. No shell ever sees it.
struct CommandText {
    String target;         ///< the program with its full path, or a document
    StringList arguments;  ///< for a program
    bool isProgram = false;
};

/// The target may stand in quotes, and so may arguments. Without quotes it may contain blanks as
/// long as there is such a file.
CommandText parseCommandText(const String& text);

}  // namespace vardex

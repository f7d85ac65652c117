#pragma once

#include "runtime/text.h"

namespace vardex {

/// The parts of a command that the user has written. No shell ever sees it.
struct CommandText {
    String target;         ///< the program with its full path, or a document
    StringList arguments;  ///< for a program
    bool isProgram = false;
};

/// The target and the arguments may be in quotes, as for a shell. Without quotes, the target may
/// contain spaces if there is such a file.
CommandText parseCommandText(const String& text);

}  // namespace vardex

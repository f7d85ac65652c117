#pragma once

#include "platform/processes.h"

namespace vardex {

/// The file that a command starts: its program as it is when there is such a file or no folder to
/// work in, else the program in that folder.
String programFile(const Command& command);

/// With a folder in both, the whole paths have to be equal; else only the file names.
bool isSameProgram(const String& a, const String& b);

enum class Descendants { Keep, End };
/// The processes that run the program, in the order to end them: descendants first. Never our own.
std::vector<int> processesToEnd(const std::vector<ProcessEntry>& all, const String& program,
                                Descendants descendants, int ownPid);

}  // namespace vardex

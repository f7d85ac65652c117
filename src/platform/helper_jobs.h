#pragma once

namespace vardex {

/// For main(), before anything else: another process of the program may have started this one to
/// play films or to scan. Then it does that, and never comes back.
void helpIfAsked(int argc, char** argv);

}  // namespace vardex

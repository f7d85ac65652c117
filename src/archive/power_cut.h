#pragma once

#include "runtime/text.h"

/// A power cut must not cost the last recordings: they show who cut it.
namespace vardex::PowerCut {

/// Has all that was written to the path's disk so far brought there within two seconds. Waits for
/// nothing; a thread that all share does it, once a second at most.
void bringToDisk(const String& path);

}  // namespace vardex::PowerCut

#pragma once

#include "runtime/text.h"

/// A power cut must not cost the last recordings: they may show who caused it.
namespace vardex::PowerCut {

/// Makes sure that everything written to the path's disk so far reaches it within two seconds. Does
/// not wait: one shared thread does the work, at most once a second. If the disk has not kept
/// everything, people are told.
void bringToDisk(const String& path);

}  // namespace vardex::PowerCut

#pragma once

#include "settings/destination_settings.h"
#include "settings/source_settings.h"

namespace vardex {

/// Adds to a video that the program sets up by itself the sound of the source's microphone, and the
/// time in the picture, unless the source shows one: a mark of its own, or the clock of a screen.
void completeVideo(DestinationSettings video, const SourceSettings& source);

}  // namespace vardex

#pragma once

#include "settings/destination_settings.h"
#include "settings/source_settings.h"

namespace vardex {

/// Adds to a video that the program sets up by itself: the time in the picture, except on a screen,
/// which has a clock, and the sound of the source's microphone.
void completeVideo(DestinationSettings video, const SourceSettings& source);

}  // namespace vardex

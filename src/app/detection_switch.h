#pragma once

#include "runtime/datetime.h"
#include "settings/source_settings.h"

/// One switch for the motion detection of all sources.
namespace vardex::DetectionSwitch {

/// Whether any source detects motion, in the model that runs. One that the user has turned off
/// counts as well, since it does so as soon as it is on again.
bool isOn(const ModelSettings& running);
/// Off: sources that detect motion now only show their picture from then on. On: all is as it was
/// before; if no source detects motion then, those do that were stopped, or else all that feed
/// nothing at intervals.
void set(ModelSettings& model, bool on, DateTime now);

/// The sources for which the switch no longer counts: those whose schedule has begun or ended a
/// task since, and all stopped ones as soon as a schedule has turned detection on again. What was
/// meant for tonight must not cost the next night's recordings.
std::vector<SourceSettings> overruled(const ModelSettings& model, const ModelSettings& running,
                                      DateTime now);

}  // namespace vardex::DetectionSwitch

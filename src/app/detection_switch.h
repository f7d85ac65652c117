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
void set(const ModelSettings& model, bool on, DateTime now = DateTime::now());

}  // namespace vardex::DetectionSwitch

#pragma once

#include "settings/source_settings.h"

/// One switch for the motion detection of all sources.
namespace vardex::DetectionSwitch {

/// True when any motion detector is on.
bool isOn(const ModelSettings& model);
/// Off: sources that detect motion only show their picture from then on. On: these detect it again;
/// if there are none, all sources do that don't record all the time.
void set(ModelSettings& model, bool on);

}  // namespace vardex::DetectionSwitch

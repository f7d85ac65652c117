#pragma once

#include "settings/source_settings.h"

/// One switch for the motion detection of all sources.
namespace vardex::DetectionSwitch {

/// True when any motion detector is on.
bool isOn(const ModelSettings& model);
/// Sources that record all the time stay as they are; off, the others only show their picture.
void set(ModelSettings& model, bool on);

}  // namespace vardex::DetectionSwitch

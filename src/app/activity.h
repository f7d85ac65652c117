#pragma once

#include "settings/source_settings.h"
#include "webserver/detection_state.h"

/// What a source does at the moment: what is set up, unless its schedule says otherwise. Of several
/// tasks in force, the last one rules. What people switch on by hand stays on until they switch it
/// off, but wakes no source that the schedule turns off. Motion detection that they switch off
/// comes back with the schedule.
namespace vardex::Activity {

/// A copy of the source as it has to run at that time.
SourceSettings at(const SourceSettings& source, DateTime now);
ModelSettings at(const ModelSettings& model, DateTime now);

// About such a copy:
/// Whether it saves pictures or videos all the time.
bool isRecording(const SourceSettings& running);
/// Whether it records a video all the time.
bool recordsVideo(const SourceSettings& running);
bool detectsMotion(const SourceSettings& running);

// Changes in the settings. The caller applies them afterwards.

/// One of ProcessorKinds, chosen by the user for this source.
void choose(SourceSettings source, const String& processorKind);

/// Whether the source detects motion now, or will according to its schedule.
bool detectsSometimes(const SourceSettings& source, DateTime now);

/// The one switch for the motion detection of all sources. On: takes back what it has turned off.
/// If no source detects motion then, all do that are only shown.
void switchDetection(const ModelSettings& model, bool on, DateTime now);
DetectionState detectionState(const ModelSettings& model, DateTime now);

/// Whether motion detection was switched off by hand, and the schedule has not begun or ended a
/// task since.
bool isDetectionOff(const SourceSettings& source, DateTime now);

}  // namespace vardex::Activity

#pragma once

#include "settings/source_settings.h"
#include "webserver/detection_state.h"

/// What a source does at the moment. Of these, the last one that has a say decides: what is set up,
/// the task of the schedule in force, what was switched by hand.
///
/// What people switch on stays on until they switch it off. What they switch off comes back with
/// the schedule. What they choose in the settings ends both. In doubt, the source watches: a
/// needless alarm is noticed, a missing night is not.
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

/// Ends a pause. If the source records no video then, it does from now on, whatever else is set up.
void startRecording(SourceSettings source, DateTime now);
/// Ends startRecording(). Without it, the video that is set up pauses. Pictures go on.
void stopRecording(SourceSettings source, DateTime now);
/// Whether the source detects motion now, or will according to its schedule.
bool detectsSometimes(const SourceSettings& source, DateTime now);

/// The one switch for the motion detection of all sources. On: takes back what it has turned off.
/// If no source detects motion then, all do that are only shown.
void switchDetection(const ModelSettings& model, bool on, DateTime now);
DetectionState detectionState(const ModelSettings& model, DateTime now);

/// Whether something that was switched off by hand comes back, because the schedule has begun or
/// ended a task since.
bool comesBack(const SourceSettings& source, DateTime now);
/// Brings it back.
void bringBack(SourceSettings source);

}  // namespace vardex::Activity

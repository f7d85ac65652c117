#pragma once

#include "app/settings_document.h"
#include "settings/destination_settings.h"

/// Recording all the time, whether or not anything moves.
namespace vardex {

/// Whether the source records all the time. Ask it of the running model to know about this moment.
bool isRecording(const SourceSettings& source);

// Changes in the working settings. The caller applies them afterwards.

/// For good, as a scenario of the start wizard wants it. Ends motion detection of this source.
void recordForGood(SettingsDocument& settings, const SourceSettings& source);

/// By hand, until stopRecording(). What is set up for the source stays as it is.
void startRecording(SourceSettings source);
/// Whether startRecording() takes the place of motion detection, now or at other times of the
/// schedule. `running` is the source in the running model.
bool replacesDetection(const SourceSettings& source, const SourceSettings& running);
/// Ends a recording that startRecording() has begun, otherwise one of recordForGood().
void stopRecording(SourceSettings source);
/// Whether stopRecording() would end what the source records now; `running` is the source in the
/// running model.
bool canStopRecording(const SourceSettings& source, const SourceSettings& running);

}  // namespace vardex

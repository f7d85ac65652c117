#pragma once

#include "app/settings_document.h"
#include "settings/action_settings.h"

/// Recording all the time, whether or not anything moves: the main window's "start recording" and a
/// scenario of the start wizard.
namespace vardex {

/// Whether the source records all the time, through startRecording() or the user's own settings.
bool isRecording(const SourceSettings& source);

/// The destination that startRecording() has added; empty if there is none.
ActionSettings quickRecording(const SourceSettings& source);

// Changes in the working settings. The caller applies them afterwards.

/// Records at intervals, which ends motion detection if that was on: ask the user first, unless the
/// interval trigger is already on. False if the source is empty.
bool startRecording(SettingsDocument& settings, const SourceSettings& source);
/// False if startRecording() had added nothing.
bool stopRecording(const SourceSettings& source);

}  // namespace vardex

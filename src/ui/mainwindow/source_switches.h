#pragma once

#include "app/settings_document.h"

/// What the main window's commands change in the working settings. Whoever calls them applies the
/// settings afterwards.
namespace vardex {

/// False when there is no such source.
bool switchSource(SettingsDocument& settings, std::uint32_t id, bool on);
/// False when there is no source at all.
bool switchAllSources(SettingsDocument& settings, bool on);

/// Records at intervals, which ends motion detection where that was on: ask first, unless the
/// interval trigger is on already.
bool startRecording(SettingsDocument& settings, std::uint32_t id);
bool stopRecording(SettingsDocument& settings, std::uint32_t id);

}  // namespace vardex

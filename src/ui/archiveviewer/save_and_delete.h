#pragma once

#include "archive/archive_paths.h"
#include "runtime/settings.h"

class QWidget;

/// Each waits behind a progress window until it is done, and says what could not be done.
namespace vardex {

/// All recordings below the folders, as numbered files. The user chooses where. `state` remembers
/// what needs to be said only once.
void saveRecordings(QWidget* owner, const StringList& folders, ArchiveMedia media,
                    const String& proposedName, SettingsNode state);
/// One of them, under a name that the user chooses; it keeps its extension.
void saveRecording(QWidget* owner, const String& path, ArchiveMedia media,
                   const String& proposedName, SettingsNode state);

/// Folders of days and minutes, or files. Does not ask.
void deleteRecordings(QWidget* owner, const StringList& paths);

}  // namespace vardex

#pragma once

#include "settings/action_settings.h"
#include "settings/source_settings.h"

namespace vardex {

/// A source's name, with its state behind it when it is switched off.
String sourceCaption(const SourceSettings& source);

/// Whether it records all the time, because "start recording" or the user's own settings say so.
bool isRecording(const SourceSettings& source);

/// The destination that the command "start recording" added; empty when there is none.
ActionSettings quickRecording(const SourceSettings& source);

}  // namespace vardex

#pragma once

#include "runtime/settings_kinds.h"

namespace vardex {

/// A source's name with its state behind it: recording, or switched off.
String sourceCaption(const SourceSettingsNode& source);

/// The destination that the command "start recording" added; empty when there is none.
ActionSettingsNode quickRecording(const SourceSettingsNode& source);

}  // namespace vardex

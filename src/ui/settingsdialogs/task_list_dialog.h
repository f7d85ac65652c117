#pragma once

#include "settings/source_settings.h"

class QWidget;

namespace vardex {

class AppContext;

/// The schedule of a source: waits until its window has closed. True: the source has another one
/// now, which is to be applied and saved.
bool editSchedule(AppContext& context, const SourceSettings& source, QWidget* owner);

}  // namespace vardex

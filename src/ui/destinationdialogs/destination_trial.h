#pragma once

#include "settings/destination_settings.h"

class QWidget;

namespace vardex {

class AppContext;

// Each tries a destination once with a test picture, and tells the user the result. Returns
// whether it works.
bool trySavingPicture(AppContext& context, const DestinationSettings& destination, QWidget* owner);
bool tryUpload(AppContext& context, const DestinationSettings& destination, QWidget* owner);
bool tryRunning(AppContext& context, const DestinationSettings& destination, QWidget* owner);
bool tryPlaying(AppContext& context, const DestinationSettings& destination, QWidget* owner);

}  // namespace vardex

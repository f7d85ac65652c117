#pragma once

#include "settings/destination_settings.h"

class QWidget;

namespace vardex {

class AppContext;

// Each tries a destination once with a test picture, and tells the user the result.
void trySavingPicture(AppContext& context, const DestinationSettings& destination, QWidget* owner);
void tryUpload(AppContext& context, const DestinationSettings& destination, QWidget* owner);
void tryRunning(AppContext& context, const DestinationSettings& destination, QWidget* owner);
void tryPlaying(AppContext& context, const DestinationSettings& destination, QWidget* owner);

}  // namespace vardex

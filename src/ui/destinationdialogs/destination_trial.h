#pragma once

#include "settings/action_settings.h"

class QWidget;

namespace vardex {

class AppContext;

/// Does once what the destination does, with a test picture, and tells the user how it went. For
/// kinds without a window of their own.
void tryDestination(AppContext& context, const ActionSettings& action, QWidget* owner);

}  // namespace vardex

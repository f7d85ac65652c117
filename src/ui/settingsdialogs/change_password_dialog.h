#pragma once

#include <optional>

#include "runtime/settings.h"

class QWidget;

namespace vardex {

/// Asks for a new start-up password, and for the old one if there is one. Answers what the settings
/// are to store (see runtime/password.h); nothing: cancelled. `state` keeps the window's place.
std::optional<String> askNewPassword(const String& stored, SettingsNode state, QWidget* owner);

}  // namespace vardex

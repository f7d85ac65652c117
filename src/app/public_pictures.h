#pragma once

#include "app/settings_document.h"

/// Sources that everyone can see on a web page, without a password.
namespace vardex::PublicPictures {

/// Whether a change in the settings that is not committed yet shows the source to everyone, all the
/// time or during a task of its schedule.
bool becomesPublic(SettingsDocument& settings, const SourceSettings& before,
                   const SourceSettings& after);
/// The names of those that are public as soon as the web server is on.
StringList waitingForServer(const SettingsDocument& settings);

}  // namespace vardex::PublicPictures

#pragma once

#include "app/settings_document.h"
#include "settings/destination_settings.h"

/// Sources that everyone can see on a web page, without a password.
namespace vardex::PublicPictures {

/// Those that the processor publishes while it is on.
std::vector<DestinationSettings> of(const ProcessorSettings& processor);
/// Whether a change in the settings that is not committed yet shows the source to everyone, all the
/// time or during a task of its schedule. One that is off counts, too: "Turn on" in the main window
/// does not ask.
bool becomesPublic(SettingsDocument& settings, const SourceSettings& before,
                   const SourceSettings& after);
/// The names of those that are public as soon as the web server and the source are on.
StringList waitingForServer(const SettingsDocument& settings);

}  // namespace vardex::PublicPictures

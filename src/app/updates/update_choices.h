#pragma once

#include "settings/update_settings.h"

/// The user's choices about updates, in a file of their own.
namespace vardex::UpdateChoices {

/// As long as nobody has chosen anything: nothing is checked.
UpdateSettings none();
/// As none() without a sound file.
UpdateSettings load();
/// False when the file could not be written.
bool save(const UpdateSettings& choices);

}  // namespace vardex::UpdateChoices

#pragma once

#include "runtime/datetime.h"
#include "settings/source_settings.h"

namespace vardex {
class AppContext;
}

/// One switch for the motion detection of all sources, on the web page.
namespace vardex::DetectionSwitch {

/// Switches it immediately and permanently, even while a dialog is open.
void press(AppContext& context, bool on, const String& browser = {});
/// Ends what it has chosen, where the schedule has switched since.
void followSchedule(AppContext& context);

// The rules.

/// Whether any source detects motion, in the model that runs. One that the user has turned off
/// counts as well, since it does so as soon as it is on again.
bool isOn(const ModelSettings& running);
/// Off: sources that detect motion now only show their picture from then on. On: all is as it was
/// before; if no source detects motion then, those do that were stopped, or else all that feed
/// nothing at intervals.
void set(ModelSettings& model, bool on, DateTime now);

/// The sources for which the switch no longer counts: those whose schedule has begun or ended a
/// task since, and all stopped ones as soon as a schedule has turned detection on again. What was
/// meant for tonight must not cost the next night's recordings.
std::vector<SourceSettings> overruled(const ModelSettings& model, const ModelSettings& running,
                                      DateTime now);

}  // namespace vardex::DetectionSwitch

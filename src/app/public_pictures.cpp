#include "app/public_pictures.h"

#include <algorithm>

#include "app/schedule_rules.h"
#include "settings/destination_settings.h"
#include "settings/web_settings.h"

namespace vardex {

namespace {

/// When everyone can see a source.
struct PublicTimes {
    bool always = false;   ///< as it is set up
    bool byTasks = false;  ///< while a task of its schedule lasts
};

bool isPublic(const DestinationSettings& destination) {
    return destination.kind() == DestinationKinds::pictureWeb;
}

PublicTimes publicTimesOf(const SourceSettings& source) {
    PublicTimes times;
    if (!source.isOn()) return times;
    for (const ProcessorSettings& processor : source.processors()) {
        if (std::ranges::none_of(processor.reachedDestinations(), isPublic)) continue;
        times.always |= processor.isOn();
        times.byTasks |= isNeededByTask(source, processor);
    }
    return times;
}

}  // namespace

bool PublicPictures::becomesPublic(SettingsDocument& settings, const SourceSettings& before,
                                   const SourceSettings& after) {
    PublicTimes known = publicTimesOf(before);
    for (const SourceSettings& running : settings.committedModel().sources()) {
        if (running.id() != after.id()) continue;
        known.always |= publicTimesOf(running).always;
        known.byTasks |= publicTimesOf(running).byTasks;
    }
    const PublicTimes times = publicTimesOf(after);
    return !known.always && (times.always || (times.byTasks && !known.byTasks)) &&
           settings.webServerSettings().isEnabled();
}

StringList PublicPictures::waitingForServer(const SettingsDocument& settings) {
    StringList names;
    for (const SourceSettings& source : settings.sources()) {
        const PublicTimes times = publicTimesOf(source);
        if (times.always || times.byTasks) names += source.name();
    }
    return names;
}

}  // namespace vardex

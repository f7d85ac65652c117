#include "app/public_pictures.h"

#include <algorithm>

#include "app/schedule_rules.h"
#include "settings/web_settings.h"

namespace vardex {

namespace {

/// When everyone can see a source that is on.
struct PublicTimes {
    bool always = false;   ///< as it is set up
    bool byTasks = false;  ///< while a task of its schedule lasts
};

PublicTimes publicTimesOf(const SourceSettings& source) {
    PublicTimes times;
    for (const ProcessorSettings& processor : source.processors()) {
        if (PublicPictures::of(processor).empty()) continue;
        times.always |= processor.isOn();
        times.byTasks |= isNeededByTask(source, processor);
    }
    return times;
}

}  // namespace

std::vector<DestinationSettings> PublicPictures::of(const ProcessorSettings& processor) {
    std::vector<DestinationSettings> pictures = processor.reachedDestinations();
    std::erase_if(pictures, [](const DestinationSettings& destination) {
        return destination.kind() != DestinationKinds::pictureWeb;
    });
    return pictures;
}

bool PublicPictures::becomesPublic(SettingsDocument& settings, const SourceSettings& before,
                                   const SourceSettings& after) {
    std::vector<SourceSettings> earlier = settings.committedModel().sources();
    std::erase_if(earlier, [&](const SourceSettings& source) { return source.id() != after.id(); });
    earlier.push_back(before);
    PublicTimes known;
    for (const SourceSettings& source : earlier) {
        if (after.isOn() && !source.isOn()) continue;  // it is turned on
        known.always |= publicTimesOf(source).always;
        known.byTasks |= publicTimesOf(source).byTasks;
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

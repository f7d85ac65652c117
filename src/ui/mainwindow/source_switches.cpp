#include "ui/mainwindow/source_switches.h"

#include "ui/mainwindow/source_caption.h"

namespace vardex {

bool switchSource(SettingsDocument& settings, std::uint32_t id, bool on) {
    SourceSettings source = settings.findSourceById(id);
    if (source.isEmpty()) return false;
    source.setOn(on);
    return true;
}

bool switchAllSources(SettingsDocument& settings, bool on) {
    std::vector<SourceSettings> sources = settings.sourceNodes();
    for (SourceSettings& source : sources) source.setOn(on);
    return !sources.empty();
}

bool startRecording(SettingsDocument& settings, std::uint32_t id) {
    const SourceSettings source = settings.findSourceById(id);
    ProcessorSettings trigger = findIntervalTrigger(source);
    if (trigger.isEmpty()) return false;
    chooseProcessor(source, ProcessorKinds::interval);
    if (!quickRecording(source).isEmpty()) return true;
    return trigger.appendChild(settings.makeAction(ActionKinds::video, ActionNames::quickRecording,
                                                   ActionSettings::kEveryPicture));
}

bool stopRecording(SettingsDocument& settings, std::uint32_t id) {
    const SourceSettings source = settings.findSourceById(id);
    bool stopped = false;
    for (ActionSettings action = quickRecording(source); !action.isEmpty();
         action = quickRecording(source)) {
        action.detach();
        stopped = true;
    }
    return stopped;
}

}  // namespace vardex

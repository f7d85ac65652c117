#include "ui/mainwindow/source_switches.h"

#include "ui/mainwindow/source_caption.h"

namespace vardex {

bool switchSource(SettingsDocument& settings, std::uint32_t id, bool on) {
    SourceSettingsNode source = settings.findSourceById(id);
    source.setOn(on);
    return !source.isEmpty();
}

bool switchAllSources(SettingsDocument& settings, bool on) {
    std::vector<SourceSettingsNode> sources = settings.sourceNodes();
    for (SourceSettingsNode& source : sources) source.setOn(on);
    return !sources.empty();
}

bool startRecording(SettingsDocument& settings, std::uint32_t id) {
    const SourceSettingsNode source = settings.findSourceById(id);
    ProcessorSettingsNode trigger = findIntervalTrigger(source);
    if (trigger.isEmpty()) return false;
    chooseProcessor(source, ProcessorKinds::interval);
    if (!quickRecording(source).isEmpty()) return true;
    ActionSettingsNode action;
    action.ensureDefault();
    action.setId(settings.newObjectId());
    action.setKind(ActionKinds::video);
    action.setCaption(Marks::quickRecording);
    action.setOn(true);
    action.setInterval(30);
    return trigger.appendChild(action);
}

bool stopRecording(SettingsDocument& settings, std::uint32_t id) {
    const SourceSettingsNode source = settings.findSourceById(id);
    bool stopped = false;
    for (ActionSettingsNode action = quickRecording(source); !action.isEmpty();
         action = quickRecording(source)) {
        action.detach();
        stopped = true;
    }
    return stopped;
}

}  // namespace vardex

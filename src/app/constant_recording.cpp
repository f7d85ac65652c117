#include "app/constant_recording.h"

#include <algorithm>

namespace vardex {

bool isRecording(const SourceSettings& source) {
    const ProcessorSettings trigger = findIntervalTrigger(source);
    if (!source.isOn() || !trigger.isOn()) return false;
    return std::ranges::any_of(trigger.actions(), [](const ActionSettings& action) {
        return action.isOn() && action.recordsVideo();
    });
}

ActionSettings quickRecording(const SourceSettings& source) {
    for (const ActionSettings& action : findIntervalTrigger(source).actions())
        if (action.kind() == ActionKinds::video && action.name() == ActionNames::quickRecording)
            return action;
    return {};
}

bool startRecording(SettingsDocument& settings, const SourceSettings& source) {
    ProcessorSettings trigger = findIntervalTrigger(source);
    if (trigger.isEmpty()) return false;
    chooseProcessor(source, ProcessorKinds::interval);
    if (!quickRecording(source).isEmpty()) return true;
    return trigger.appendChild(settings.makeAction(ActionKinds::video, ActionNames::quickRecording,
                                                   ActionSettings::kEveryPicture));
}

bool stopRecording(const SourceSettings& source) {
    bool stopped = false;
    for (ActionSettings action = quickRecording(source); !action.isEmpty();
         action = quickRecording(source)) {
        action.detach();
        stopped = true;
    }
    return stopped;
}

}  // namespace vardex

#include "app/constant_recording.h"

#include <algorithm>

#include "app/schedule_rules.h"

namespace vardex {

namespace {

/// The destination that recordForGood() has added; empty if there is none.
ActionSettings quickRecording(const SourceSettings& source) {
    for (const ActionSettings& action : findIntervalTrigger(source).actions())
        if (action.kind() == ActionKinds::video && action.name() == ActionNames::quickRecording)
            return action;
    return {};
}

}  // namespace

bool isRecording(const SourceSettings& source) {
    const ProcessorSettings trigger = findIntervalTrigger(source);
    if (!source.isOn() || !trigger.isOn()) return false;
    return std::ranges::any_of(trigger.actions(), [](const ActionSettings& action) {
        return action.isOn() && action.recordsVideo();
    });
}

void recordForGood(SettingsDocument& settings, const SourceSettings& source) {
    ProcessorSettings trigger = findIntervalTrigger(source);
    chooseProcessor(source, ProcessorKinds::interval);
    if (quickRecording(source).isEmpty())
        trigger.appendChild(settings.makeAction(ActionKinds::video, ActionNames::quickRecording,
                                                ActionSettings::kEveryPicture));
}

void startRecording(SourceSettings source) { source.setRecordNow(true); }

bool replacesDetection(const SourceSettings& source, const SourceSettings& running) {
    if (findMotionDetector(running).isOn()) return true;
    return isScheduled(source) &&
           (findMotionDetector(source).isOn() ||
            std::ranges::any_of(source.schedule().tasks(), [](const TaskSettings& task) {
                return task.sourceState() == SourceStates::motion;
            }));
}

void stopRecording(SourceSettings source) {
    if (source.recordNow()) return source.setRecordNow(false);
    for (ActionSettings action = quickRecording(source); !action.isEmpty();
         action = quickRecording(source))
        action.detach();
}

bool canStopRecording(const SourceSettings& source, const SourceSettings& running) {
    return isRecording(running) && (source.recordNow() || !quickRecording(source).isEmpty());
}

}  // namespace vardex

#include "app/constant_recording.h"

#include <algorithm>

#include "app/schedule_rules.h"

namespace vardex {

namespace {

/// The destination that recordForGood() has added; empty if there is none.
DestinationSettings quickRecording(const SourceSettings& source) {
    for (const DestinationSettings& destination : findIntervalTrigger(source).destinations())
        if (destination.kind() == DestinationKinds::video &&
            destination.name() == DestinationNames::quickRecording)
            return destination;
    return {};
}

}  // namespace

bool isRecording(const SourceSettings& source) {
    const ProcessorSettings trigger = findIntervalTrigger(source);
    if (!source.isOn() || !trigger.isOn()) return false;
    return std::ranges::any_of(trigger.destinations(), [](const DestinationSettings& destination) {
        return destination.isOn() && destination.recordsVideo();
    });
}

void recordForGood(SettingsDocument& settings, const SourceSettings& source) {
    ProcessorSettings trigger = findIntervalTrigger(source);
    chooseProcessor(source, ProcessorKinds::interval);
    if (quickRecording(source).isEmpty())
        trigger.appendChild(settings.makeDestination(DestinationKinds::video,
                                                     DestinationNames::quickRecording,
                                                     DestinationSettings::kEveryPicture));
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
    for (DestinationSettings destination = quickRecording(source); !destination.isEmpty();
         destination = quickRecording(source))
        destination.detach();
}

bool canStopRecording(const SourceSettings& source, const SourceSettings& running) {
    return isRecording(running) && (source.recordNow() || !quickRecording(source).isEmpty());
}

}  // namespace vardex

#include "ui/mainwindow/source_caption.h"

#include <algorithm>

#include "app/settings_document.h"
#include "texts/common_texts.h"

namespace vardex {

ActionSettings quickRecording(const SourceSettings& source) {
    for (const ActionSettings& action : findIntervalTrigger(source).actions())
        if (action.kind() == ActionKinds::video && action.name() == ActionNames::quickRecording)
            return action;
    return {};
}

bool isRecording(const SourceSettings& source) {
    const ProcessorSettings trigger = findIntervalTrigger(source);
    if (!source.isOn() || !trigger.isOn()) return false;
    const std::vector<ActionSettings> actions = trigger.actions();
    return std::any_of(actions.begin(), actions.end(), [](const ActionSettings& action) {
        return action.isOn() && action.recordsVideo();
    });
}

String sourceCaption(const SourceSettings& source) {
    if (source.isOn()) return source.name();
    return withNote(source.name(), CommonTexts::off);
}

}  // namespace vardex

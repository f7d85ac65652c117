#include "ui/mainwindow/source_caption.h"

#include <algorithm>

#include "app/settings_document.h"
#include "texts/common_texts.h"

namespace vardex {

bool storesVideo(const ActionSettingsNode& action) {
    return action.typeName() == ActionKinds::video || action.typeName() == ActionKinds::videoDevice;
}

ActionSettingsNode quickRecording(const SourceSettingsNode& source) {
    for (const ActionSettingsNode& action : findIntervalTrigger(source).listItems())
        if (action.typeName() == ActionKinds::video && action.name() == Marks::quickRecording)
            return action;
    return {};
}

bool isRecording(const SourceSettingsNode& source) {
    const ProcessorSettingsNode trigger = findIntervalTrigger(source);
    if (!source.isOn() || !trigger.isOn()) return false;
    const std::vector<ActionSettingsNode> actions = trigger.listItems();
    return std::any_of(actions.begin(), actions.end(), [](const ActionSettingsNode& action) {
        return action.isOn() && storesVideo(action);
    });
}

String sourceCaption(const SourceSettingsNode& source) {
    if (source.isOn()) return source.name();
    return source.name() + Marks::bracketOpen + FlagTexts::keyTextMap(flagText(false)) +
           Marks::bracketClose;
}

}  // namespace vardex

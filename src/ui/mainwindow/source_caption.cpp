#include "ui/mainwindow/source_caption.h"

#include "app/settings_document.h"
#include "texts/common_texts.h"

namespace vardex {

ActionSettingsNode quickRecording(const SourceSettingsNode& source) {
    for (const ActionSettingsNode& action : findIntervalTrigger(source).listItems())
        if (action.typeName() == ActionKinds::video && action.name() == Marks::quickRecording)
            return action;
    return {};
}

String sourceCaption(const SourceSettingsNode& source) {
    if (!source.isOn())
        return source.name() + Marks::bracketOpen + FlagTexts::keyTextMap(flagText(false)) +
               Marks::bracketClose;
    return quickRecording(source).isEmpty() ? source.name()
                                            : source.name() + QStringLiteral(" ● REC");
}

}  // namespace vardex

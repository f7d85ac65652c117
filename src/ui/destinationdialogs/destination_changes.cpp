#include "ui/destinationdialogs/destination_changes.h"

#include "app/app_context.h"
#include "settings/image_settings.h"
#include "ui/destinationdialogs/destination_editor.h"

namespace vardex {

/// What a new destination begins with.
static ActionSettings makeDestination(SettingsDocument& settings,
                                      const ProcessorSettings& processor) {
    constexpr std::uint32_t kTenSeconds = 10'000, kLowerRightCorner = 17;
    ActionSettings destination =
        settings.makeAction(ActionKinds::picture, uniqueActionName(processor), kTenSeconds);
    destination.setMotionEndFrame(true);
    if (processor.kind() == ProcessorKinds::motion)
        imageSettingsOf(destination)
            .appendChild(makeStampItem(u"{y}-{m}-{d} {h}:{i}:{s}"_s, 0, 0, kLowerRightCorner));
    return destination;
}

ActionSettings findDestination(const ProcessorSettings& processor, std::uint32_t id) {
    for (const ActionSettings& destination : processor.actions())
        if (destination.id() == id) return destination;
    return {};
}

ActionSettings addDestination(AppContext& context, ProcessorSettings processor,
                              const SourceSettings& source, QWidget* owner) {
    DestinationEditor editor(context, makeDestination(context.settings(), processor), processor,
                             source, owner);
    if (editor.exec() != QDialog::Accepted) return {};
    processor.appendChild(editor.destination());
    return editor.destination();
}

bool changeDestination(AppContext& context, ActionSettings destination,
                       const ProcessorSettings& processor, const SourceSettings& source,
                       QWidget* owner) {
    DestinationEditor editor(context, destination, processor, source, owner);
    if (editor.exec() != QDialog::Accepted) return false;
    destination.replaceContent(editor.destination());
    return true;
}

}  // namespace vardex

#include "program/windows.h"

#include "app/app_context.h"
#include "texts/commands.h"
#include "ui/settingsdialogs/task_list_dialog.h"

namespace vardex {

WindowTable commandWindows(AppContext& context) {
    WindowTable windows;
    if (!settingsTabs(context).empty())
        windows.add(Commands::settings, [](const WindowTable::Request& request) {
            return editSettings(request.context, &request.owner, settingsTabs(request.context));
        });
    windows.add(Commands::sourceSchedule, [](const WindowTable::Request& request) {
        const SourceSettings source = request.context.settings().findSourceById(request.sourceId);
        return editSchedule(request.context, source, &request.owner);
    });
    return windows;
}

std::vector<SettingsTab> settingsTabs(AppContext& /*context*/) { return {}; }

NeighbourWindows neighbourWindows() {
    NeighbourWindows windows;
    windows.editSchedule = editSchedule;
    return windows;
}

}  // namespace vardex

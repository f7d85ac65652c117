#include "program/windows.h"

#include "app/app_context.h"
#include "texts/commands.h"
#include "texts/interface_page.h"
#include "texts/live_view_page.h"
#include "ui/mainwindow/skins.h"
#include "ui/settingsdialogs/interface_page.h"
#include "ui/settingsdialogs/live_view_page.h"
#include "ui/settingsdialogs/task_list_dialog.h"

namespace vardex {

WindowTable commandWindows() {
    WindowTable windows;
    windows.add(Commands::settings, [](const WindowTable::Request& request) {
        return editSettings(request.context, &request.owner, settingsTabs(request.context));
    });
    windows.add(Commands::sourceSchedule, [](const WindowTable::Request& request) {
        const SourceSettings source = request.context.settings().findSourceById(request.sourceId);
        return editSchedule(request.context, source, &request.owner);
    });
    return windows;
}

std::vector<SettingsTab> settingsTabs(AppContext& context) {
    return {{LiveViewTexts::caption, [&context] { return new LiveViewPage(context); }},
            {InterfacePageTexts::caption, [&context] {
                 Skins skins;
                 skins.rescan();
                 return new InterfacePage(context, skins.names());
             }}};
}

NeighbourWindows neighbourWindows() {
    NeighbourWindows windows;
    windows.editSchedule = editSchedule;
    return windows;
}

}  // namespace vardex

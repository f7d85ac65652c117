#include "program/windows.h"

#include "texts/commands.h"

namespace vardex {

WindowTable commandWindows(AppContext& context) {
    WindowTable windows;
    if (!settingsTabs(context).empty())
        windows.add(Commands::settings, [](const WindowTable::Request& request) {
            return editSettings(request.context, &request.owner, settingsTabs(request.context));
        });
    return windows;
}

std::vector<SettingsTab> settingsTabs(AppContext& /*context*/) { return {}; }

NeighbourWindows neighbourWindows() { return {}; }

}  // namespace vardex

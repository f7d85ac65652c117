#include "ui/mainwindow/source_switches.h"

namespace vardex {

bool switchSource(SettingsDocument& settings, std::uint32_t id, bool on) {
    SourceSettings source = settings.findSourceById(id);
    if (source.isEmpty()) return false;
    source.setOn(on);
    return true;
}

bool switchAllSources(SettingsDocument& settings, bool on) {
    std::vector<SourceSettings> sources = settings.sources();
    for (SourceSettings& source : sources) source.setOn(on);
    return !sources.empty();
}

}  // namespace vardex

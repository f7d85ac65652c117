#include "settings/processor_settings.h"

#include <algorithm>

#include "settings/action_settings.h"

namespace vardex {

std::vector<ActionSettings> ProcessorSettings::actions() const {
    return childrenOf<ActionSettings>(*this);
}

std::vector<ActionSettings> ProcessorSettings::reachedActions() const {
    std::vector<std::uint32_t> watched;
    for (const ZoneSettings& zone : zones())
        if (zone.isOn()) std::ranges::copy(zone.destinationIds(), std::back_inserter(watched));
    std::vector<ActionSettings> reached = actions();
    std::erase_if(reached, [&](const ActionSettings& action) {
        const bool isWatched =
            kind() != ProcessorKinds::motion || std::ranges::count(watched, action.id()) > 0;
        return !action.isOn() || !isWatched;
    });
    return reached;
}

}  // namespace vardex

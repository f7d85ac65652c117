#include "settings/processor_settings.h"

#include <algorithm>

#include "settings/destination_settings.h"

namespace vardex {

std::vector<DestinationSettings> ProcessorSettings::destinations() const {
    return childrenOf<DestinationSettings>(*this);
}

std::vector<DestinationSettings> ProcessorSettings::reachedDestinations() const {
    std::vector<std::uint32_t> watched;
    for (const ZoneSettings& zone : zones())
        if (zone.isOn()) std::ranges::copy(zone.destinationIds(), std::back_inserter(watched));
    std::vector<DestinationSettings> reached = destinations();
    std::erase_if(reached, [&](const DestinationSettings& destination) {
        const bool isWatched =
            kind() != ProcessorKinds::motion || std::ranges::count(watched, destination.id()) > 0;
        return !destination.isOn() || !isWatched;
    });
    return reached;
}

}  // namespace vardex

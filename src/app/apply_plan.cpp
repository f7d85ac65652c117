#include "app/apply_plan.h"

#include <map>

#include "settings/destination_settings.h"
#include "settings/processor_settings.h"

namespace vardex {

namespace {

using Elements = std::map<std::uint32_t, SettingsNode>;

struct ModelObjects {
    Elements sources, processors, destinations;

    explicit ModelObjects(const ModelSettings& model) {
        for (const SourceSettings& source : model.sources()) {
            sources.emplace(source.id(), source);
            for (const ProcessorSettings& processor : source.processors()) {
                processors.emplace(processor.id(), processor);
                for (const DestinationSettings& destination : processor.destinations())
                    destinations.emplace(destination.id(), destination);
            }
        }
    }
};

ObjectChanges compare(const Elements& applied, const Elements& wanted) {
    ObjectChanges changes;
    for (const auto& [id, element] : applied) {
        const auto now = wanted.find(id);
        if (now == wanted.end() || now->second.kind() != element.kind())
            changes.removed.push_back(id);
    }
    for (const auto& [id, element] : wanted) {
        const auto before = applied.find(id);
        if (before == applied.end() || before->second.kind() != element.kind())
            changes.created.push_back(element);
        else if (!before->second.isDeepEqual(element))
            changes.changed.push_back(element);
    }
    return changes;
}

}  // namespace

ApplyPlan planChanges(const ModelSettings& applied, const ModelSettings& wanted) {
    const ModelObjects before(applied), now(wanted);
    return {compare(before.sources, now.sources), compare(before.processors, now.processors),
            compare(before.destinations, now.destinations)};
}

}  // namespace vardex

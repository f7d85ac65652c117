#include "app/apply_plan.h"

#include <map>

namespace vardex {

namespace {

using Elements = std::map<std::uint32_t, SettingsNode>;

struct ModelObjects {
    Elements sources, processors, actions;

    explicit ModelObjects(const ModelSettingsNode& model) {
        for (const SourceSettingsNode& source : model.listSources()) {
            sources.emplace(source.id(), source);
            for (const ProcessorSettingsNode& processor : source.processorNodes()) {
                processors.emplace(processor.id(), processor);
                for (const ActionSettingsNode& action : processor.listItems())
                    actions.emplace(action.id(), action);
            }
        }
    }
};

ObjectChanges compare(const Elements& applied, const Elements& wanted) {
    ObjectChanges changes;
    for (const auto& [id, element] : applied) {
        const auto now = wanted.find(id);
        if (now == wanted.end() || now->second.typeName() != element.typeName())
            changes.removed.push_back(id);
    }
    for (const auto& [id, element] : wanted) {
        const auto before = applied.find(id);
        if (before == applied.end() || before->second.typeName() != element.typeName())
            changes.created.push_back(element);
        else if (!before->second.isDeepEqual(element))
            changes.changed.push_back(element);
    }
    return changes;
}

}  // namespace

ApplyPlan planChanges(const ModelSettingsNode& applied, const ModelSettingsNode& wanted) {
    const ModelObjects before(applied), now(wanted);
    return {compare(before.sources, now.sources), compare(before.processors, now.processors),
            compare(before.actions, now.actions)};
}

}  // namespace vardex

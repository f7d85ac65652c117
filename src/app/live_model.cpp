#include "app/live_model.h"

#include "actions/action_registry.h"
#include "app/apply_plan.h"
#include "capture/source_registry.h"
#include "processing/processor_registry.h"

namespace vardex {

LiveModel::LiveModel(SourceRegistry& sources, ProcessorRegistry& processors,
                     ActionRegistry& actions)
    : sources_(sources), processors_(processors), actions_(actions) {}

void LiveModel::applySettings(const ModelSettings& model) {
    const ModelSettings wanted(model.frozenCopy());
    carryOut(planChanges(applied_, wanted), sources_, processors_, actions_);
    applied_ = wanted;
}

void LiveModel::removeUnapplied() {
    std::vector<std::uint32_t> ids;
    for (const auto& [id, source] : sources_.objects())
        if (!source->presentMark) ids.push_back(id);
    stopAndRelease(sources_.take(ids));
}

void LiveModel::clear() {
    std::vector<std::shared_ptr<LiveObject>> objects = sources_.takeAll();
    for (auto& object : processors_.takeAll()) objects.push_back(object);
    for (auto& object : actions_.takeAll()) objects.push_back(object);
    stopAndRelease(std::move(objects));
    applied_ = {};
}

}  // namespace vardex

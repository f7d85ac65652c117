#include "app/live_model.h"

#include "app/apply_plan.h"
#include "capture/source_registry.h"
#include "destinations/destination_registry.h"
#include "processing/processor_registry.h"

namespace vardex {

LiveModel::LiveModel(SourceRegistry& sources, ProcessorRegistry& processors,
                     DestinationRegistry& destinations)
    : sources_(sources), processors_(processors), destinations_(destinations) {}

void LiveModel::applySettings(const ModelSettings& model) {
    const ModelSettings wanted(model.frozenCopy());
    ApplyPlan plan = planChanges(applied_, wanted);
    for (const auto* elements : {&plan.sources.created, &plan.sources.changed})
        for (const SettingsNode& element : *elements)
            if (const std::uint32_t preview = previewInTheWayOf(SourceSettings(element)))
                plan.sources.removed.push_back(preview);
    carryOut(plan, sources_, processors_, destinations_);
    applied_ = wanted;
}

SourceSettings LiveModel::appliedSource(std::uint32_t id) const {
    for (const SourceSettings& source : applied_.sources())
        if (source.id() == id) return source;
    return {};
}

std::uint32_t LiveModel::previewInTheWayOf(const SourceSettings& element) const {
    const std::uint32_t id = sources_.findSourceForDevice(element);
    const auto source = sources_.find(id);
    return source && !source->presentMark && id != element.id() ? id : 0;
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
    for (auto& object : destinations_.takeAll()) objects.push_back(object);
    stopAndRelease(std::move(objects));
    applied_ = {};
}

}  // namespace vardex

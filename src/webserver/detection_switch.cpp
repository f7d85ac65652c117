#include "webserver/detection_switch.h"

#include <algorithm>

namespace vardex::DetectionSwitch {

namespace {
bool hasRunning(const SourceSettingsNode& source, const String& kind) {
    const auto processors = source.processorNodes();
    return std::any_of(processors.begin(), processors.end(), [&](const auto& processor) {
        return processor.typeName() == kind && processor.isOn();
    });
}
}  // namespace

bool isOn(const ModelSettingsNode& model) {
    const auto sources = model.listSources();
    return std::any_of(sources.begin(), sources.end(), [](const auto& source) {
        return hasRunning(source, ProcessorKinds::motion);
    });
}

void set(ModelSettingsNode& model, bool on) {
    for (const SourceSettingsNode& source : model.listSources()) {
        if (hasRunning(source, ProcessorKinds::interval)) continue;
        for (ProcessorSettingsNode processor : source.processorNodes()) {
            if (processor.typeName() == ProcessorKinds::motion) processor.setOn(on);
            if (processor.typeName() == ProcessorKinds::pacer) processor.setOn(!on);
        }
    }
}

}  // namespace vardex::DetectionSwitch

#include "webserver/detection_switch.h"

#include <algorithm>

#include "settings/processor_settings.h"

namespace vardex::DetectionSwitch {

namespace {
bool hasRunning(const SourceSettings& source, const String& kind) {
    const auto processors = source.processors();
    return std::any_of(processors.begin(), processors.end(), [&](const auto& processor) {
        return processor.kind() == kind && processor.isOn();
    });
}
}  // namespace

bool isOn(const ModelSettings& model) {
    const auto sources = model.sources();
    return std::any_of(sources.begin(), sources.end(), [](const auto& source) {
        return hasRunning(source, ProcessorKinds::motion);
    });
}

void set(ModelSettings& model, bool on) {
    for (const SourceSettings& source : model.sources()) {
        if (hasRunning(source, ProcessorKinds::interval)) continue;
        for (ProcessorSettings processor : source.processors()) {
            if (processor.kind() == ProcessorKinds::motion) processor.setOn(on);
            if (processor.kind() == ProcessorKinds::pacer) processor.setOn(!on);
        }
    }
}

}  // namespace vardex::DetectionSwitch

#include "webserver/detection_switch.h"

#include <algorithm>

#include "settings/processor_settings.h"

namespace vardex::DetectionSwitch {

bool isOn(const ModelSettings& model) {
    const auto sources = model.sources();
    return std::any_of(sources.begin(), sources.end(),
                       [](const auto& source) { return findMotionDetector(source).isOn(); });
}

void set(ModelSettings& model, bool on) {
    for (const SourceSettings& source : model.sources()) {
        if (findIntervalTrigger(source).isOn()) continue;
        for (ProcessorSettings processor : source.processors()) {
            if (processor.kind() == ProcessorKinds::motion) processor.setOn(on);
            if (processor.kind() == ProcessorKinds::pacer) processor.setOn(!on);
        }
    }
}

}  // namespace vardex::DetectionSwitch

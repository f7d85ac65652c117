#include "webserver/detection_switch.h"

#include <algorithm>

#include "settings/processor_settings.h"

namespace vardex::DetectionSwitch {

bool isOn(const ModelSettings& model) {
    return std::ranges::any_of(
        model.sources(), [](const auto& source) { return findMotionDetector(source).isOn(); });
}

void set(ModelSettings& model, bool on) {
    const auto isPaused = [](const SourceSettings& source) {
        return findMotionDetector(source).isPaused();
    };
    const std::vector<SourceSettings> sources = model.sources();
    const bool isNoted = std::ranges::any_of(sources, isPaused);
    for (const SourceSettings& source : sources) {
        ProcessorSettings detector = findMotionDetector(source);
        if (!on && detector.isOn()) {
            chooseProcessor(source, ProcessorKinds::pacer);
            detector.setPaused(true);
        }
        if (on && (isNoted ? isPaused(source) : !findIntervalTrigger(source).isOn()))
            chooseProcessor(source, ProcessorKinds::motion);
    }
}

}  // namespace vardex::DetectionSwitch

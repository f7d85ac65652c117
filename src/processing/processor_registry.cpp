#include "processing/processor_registry.h"

#include "processing/interval_trigger.h"
#include "processing/motion_detector.h"

namespace vardex {

std::vector<ProcessorRequest> ProcessorRegistry::deliver(const Ids& processors,
                                                         const VideoFrame& frame) {
    std::vector<ProcessorRequest> requests;
    for (const std::uint32_t id : processors)
        if (const Pointer processor = find(id)) requests.push_back(processor->step(frame));
    return requests;
}

void ProcessorRegistry::sourceStopped(const Ids& processors) {
    for (const std::uint32_t id : processors)
        if (const Pointer processor = find(id)) processor->sourceStopped();
}

ProcessorRegistry::Pointer ProcessorRegistry::create(const SettingsNode& element) {
    Pointer processor;
    const String kind = element.kind();
    if (kind == ProcessorKinds::interval)
        processor = std::make_shared<IntervalTrigger>(destinations_);
    else if (kind == ProcessorKinds::motion)
        processor = std::make_shared<MotionDetector>(destinations_);
    else if (kind == ProcessorKinds::pacer)
        processor = std::make_shared<Pacer>(destinations_);
    if (processor) processor->setSettings(element, true);
    return processor;
}

}  // namespace vardex

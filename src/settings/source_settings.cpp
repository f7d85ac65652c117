#include "settings/source_settings.h"

#include "settings/image_settings.h"
#include "settings/processor_settings.h"
#include "settings/schedule_settings.h"

namespace vardex {

ImageSettings SourceSettings::imageSettings() const { return childOf<ImageSettings>(*this); }

std::vector<ProcessorSettings> SourceSettings::processors() const {
    return childrenOf<ProcessorSettings>(*this);
}

ScheduleSettings SourceSettings::schedule() const { return childOf<ScheduleSettings>(*this); }

ImageSettings ensureImageSettings(SourceSettings source) {
    return ensureChildOf<ImageSettings>(source);
}

ScheduleSettings ensureSchedule(SourceSettings source) {
    return ensureChildOf<ScheduleSettings>(source);
}

ProcessorSettings findProcessor(const SourceSettings& source, const String& kind) {
    for (const ProcessorSettings& processor : source.processors())
        if (processor.kind() == kind) return processor;
    return {};
}

ProcessorSettings findIntervalTrigger(const SourceSettings& source) {
    return findProcessor(source, ProcessorKinds::interval);
}

ProcessorSettings findMotionDetector(const SourceSettings& source) {
    return findProcessor(source, ProcessorKinds::motion);
}

void chooseProcessor(SourceSettings source, const String& kind) {
    for (ProcessorSettings& processor : source.processors())
        processor.setOn(processor.kind() == kind);
    if (source.recordNow()) source.setRecordNow(false);
    if (!source.detectionSwitch().isEmpty()) source.setDetectionSwitch({});
}

}  // namespace vardex

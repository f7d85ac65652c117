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

}  // namespace vardex

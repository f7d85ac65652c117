#include "settings/source_settings.h"

#include "settings/image_settings.h"
#include "settings/processor_settings.h"
#include "settings/schedule_settings.h"

namespace vardex {

namespace {
constexpr Name kSwitchedOn{u"on"};  ///< otherwise the time at which it was switched off
}

HandSwitch SourceSettings::handSwitch(const Key& key) const {
    const String text = attribute(key);
    return {.on = text == kSwitchedOn, .offSince = DateTime::parse(text)};
}

void SourceSettings::setSwitch(const Key& key, const HandSwitch& value) {
    setAttribute(key, value.on ? String(kSwitchedOn) : value.offSince.format());
}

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
}

}  // namespace vardex

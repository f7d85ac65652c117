#include "processing/interval_trigger.h"

#include <algorithm>

#include "settings/action_settings.h"

namespace vardex {

namespace {

std::vector<IntervalSchedule::Entry> enabledEntries(const ProcessorSettings& settings) {
    std::vector<IntervalSchedule::Entry> entries;
    for (const ActionSettings& action : settings.actions())
        if (action.isOn()) entries.push_back({action.id(), action.interval()});
    return entries;
}

}  // namespace

bool ScheduledProcessor::isEquivalent(const SettingsNode& element) const {
    const ProcessorSettings current = latestSettings();
    return current.isOn() == element.isOn() &&
           enabledEntries(current) == enabledEntries(ProcessorSettings(element));
}

Processor::Ids ScheduledProcessor::load(const ProcessorSettings& settings) {
    const std::vector<IntervalSchedule::Entry> entries = enabledEntries(settings);
    schedule_.build(entries, syncTick);
    // The first frame goes to everybody, also to those without an interval.
    targets_.clear();
    for (const IntervalSchedule::Entry& entry : entries) targets_.push_back(entry.id);
    return targets_;
}

std::int64_t ScheduledProcessor::period(std::int64_t frameTick) {
    const std::int64_t wait = schedule_.next(frameTick);
    targets_ = std::exchange(firstPeriod_, false) ? schedule_.scheduledIds() : schedule_.dueIds();
    return wait;
}

bool IntervalTrigger::process(VideoFrame& frame) {
    frame.targetIds = targets();
    return true;
}

Processor::Ids RecordingPacer::load(const ProcessorSettings& settings) {
    ScheduledProcessor::load(settings);
    return {};
}

}  // namespace vardex

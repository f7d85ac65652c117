#include "processing/interval_trigger.h"

#include <algorithm>

#include "settings/action_settings.h"

namespace vardex {

namespace {

std::vector<Intervals::Entry> enabledEntries(const ProcessorSettings& settings) {
    std::vector<Intervals::Entry> entries;
    for (const ActionSettings& action : settings.actions())
        if (action.isOn()) entries.push_back({action.id(), action.interval()});
    return entries;
}

}  // namespace

bool IntervalProcessor::isEquivalent(const SettingsNode& element) const {
    const ProcessorSettings current = latestSettings();
    return current.isOn() == element.isOn() &&
           enabledEntries(current) == enabledEntries(ProcessorSettings(element));
}

Ids IntervalProcessor::load(const ProcessorSettings& settings) {
    const std::vector<Intervals::Entry> entries = enabledEntries(settings);
    intervals_.build(entries, syncTick);
    // The first frame goes to everybody, also to those without an interval.
    targets_.clear();
    for (const Intervals::Entry& entry : entries) targets_.push_back(entry.id);
    return targets_;
}

std::int64_t IntervalProcessor::period(std::int64_t frameTick) {
    const std::int64_t wait = intervals_.next(frameTick);
    targets_ = std::exchange(firstPeriod_, false) ? intervals_.allIds() : intervals_.dueIds();
    return wait;
}

Addressed IntervalTrigger::process(const VideoFrame&) {
    Addressed destinations;
    for (const std::uint32_t id : targets()) destinations[id];
    return destinations;
}

Ids Pacer::load(const ProcessorSettings& settings) {
    IntervalProcessor::load(settings);
    return {};
}

}  // namespace vardex

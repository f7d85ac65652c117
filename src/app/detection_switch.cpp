#include "app/detection_switch.h"

#include <algorithm>

#include "app/app_context.h"
#include "app/schedule_rules.h"
#include "runtime/log.h"
#include "settings/destination_settings.h"
#include "settings/processor_settings.h"

namespace vardex::DetectionSwitch {

namespace {

bool detects(const SourceSettings& running) {
    return findMotionDetector(running).isOn() && (running.isOn() || !running.scheduled());
}

bool feedsAtIntervals(const SourceSettings& running) {
    const ProcessorSettings trigger = findIntervalTrigger(running);
    return trigger.isOn() && !trigger.reachedDestinations().empty();
}

}  // namespace

void press(AppContext& context, bool on, const String& browser) {
    const auto isOnNow = [&] { return isOn(context.liveModel().applied()); };
    if (isOnNow() == on) return;
    context.settings().root().setProvisional(false);
    context.changeRunningSources(
        [on, now = DateTime::now()](ModelSettings& model) { set(model, on, now); });
    // It stays off when all sources record all the time.
    if (isOnNow() == on)
        writeLog((on ? u"Motion detection was turned on on the web page, from "_s
                     : u"Motion detection was turned off on the web page, from "_s) +
                 browser);
}

void followSchedule(AppContext& context) {
    const auto overruledIn = [&, now = DateTime::now()](const ModelSettings& model) {
        return overruled(model, context.liveModel().applied(), now);
    };
    if (overruledIn(context.settings().committedModel()).empty()) return;
    context.changeRunningSources([&](const ModelSettings& model) {
        for (SourceSettings& source : overruledIn(model)) source.setDetectionSwitch({});
    });
}

bool isOn(const ModelSettings& running) { return std::ranges::any_of(running.sources(), detects); }

void set(ModelSettings& model, bool on, DateTime now) {
    model.setDetectionSwitchedAt(now);
    std::vector<SourceSettings> sources = model.sources();
    std::vector<bool> wasStopped;
    for (SourceSettings& source : sources) {
        wasStopped.push_back(source.detectionSwitch() == ProcessorKinds::pacer);
        source.setDetectionSwitch({});
    }
    const ModelSettings running = scheduledModel(model, tasksInForce(model, now));
    if (on && isOn(running)) return;

    const bool wasAnyStopped = std::ranges::count(wasStopped, true) > 0;
    const auto runningSources = running.sources();
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (!on && detects(runningSources[i])) sources[i].setDetectionSwitch(ProcessorKinds::pacer);
        if (on && (wasAnyStopped ? wasStopped[i] : !feedsAtIntervals(runningSources[i])))
            sources[i].setDetectionSwitch(ProcessorKinds::motion);
    }
}

std::vector<SourceSettings> overruled(const ModelSettings& model, const ModelSettings& running,
                                      DateTime now) {
    std::vector<SourceSettings> sources = model.sources();
    const auto hasSwitchedSince = [&](const SourceSettings& source) {
        return hasSwitched(source, model.detectionSwitchedAt(), now);
    };
    const bool isOnAgain = isOn(running) && std::ranges::any_of(sources, hasSwitchedSince);
    std::erase_if(sources, [&](const SourceSettings& source) {
        const String chosen = source.detectionSwitch();
        if (chosen.isEmpty()) return true;
        return !hasSwitchedSince(source) && !(isOnAgain && chosen == ProcessorKinds::pacer);
    });
    return sources;
}

}  // namespace vardex::DetectionSwitch

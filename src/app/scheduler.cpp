#include "app/scheduler.h"

#include <algorithm>
#include <ctime>

#include "app/activity.h"
#include "app/schedule_rules.h"

namespace vardex {

Scheduler::Scheduler(Calls calls) : calls_(std::move(calls)) {
    timer_.setInterval(1000);
    QObject::connect(&timer_, &QTimer::timeout, &timer_, [this] { step(Moment::now()); });
}

Scheduler::Moment Scheduler::Moment::now() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return {DateTime::fromUnixTime(now), local.tm_gmtoff};
}

std::vector<Scheduler::Decision> Scheduler::decide(const ModelSettings& model, DateTime now) {
    std::vector<Decision> decisions;
    for (const SourceSettings& source : model.sources())
        decisions.push_back({taskInForce(source, now), Activity::isDetectionOff(source, now)});
    return decisions;
}

void Scheduler::applySettings(const ModelSettings& model, const Moment& now) {
    const DateTime time = reckoned(now);
    model_.set(model.frozenCopy());
    const auto isAnyInForce = [this] {
        return std::ranges::any_of(decisions_, [](int task) { return task >= 0; }, &Decision::task);
    };
    const bool wasInForce = isAnyInForce();
    decisions_ = decide(model_, time);
    calls_.apply(Activity::at(model_, time));
    if (wasInForce || isAnyInForce()) calls_.changed();

    if (std::ranges::any_of(model_.sources(), isScheduled))
        timer_.start();
    else
        timer_.stop();
}

/// A clock that was put back is followed.
DateTime Scheduler::reckoned(const Moment& now) {
    const bool isHourRepeated = now.utcOffset < latest_.utcOffset && now.time <= latest_.time &&
                                now.time >= latest_.time.addSeconds(-3600);
    if (!isHourRepeated) latest_ = now;
    return latest_.time;
}

void Scheduler::step(const Moment& now) {
    const DateTime time = reckoned(now);
    const std::vector<Decision> decisions = decide(model_, time);
    if (std::exchange(decisions_, decisions) == decisions) return;
    calls_.apply(Activity::at(model_, time));
    calls_.changed();
}

}  // namespace vardex

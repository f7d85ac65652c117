#include "app/scheduler.h"

#include <algorithm>
#include <ctime>

#include "app/activity.h"
#include "app/schedule_rules.h"

namespace vardex {

namespace {

std::vector<int> tasksInForce(const ModelSettings& model, DateTime now) {
    std::vector<int> tasks;
    for (const SourceSettings& source : model.sources()) tasks.push_back(taskInForce(source, now));
    return tasks;
}

bool isAny(const std::vector<int>& tasks) {
    return std::ranges::any_of(tasks, [](int task) { return task >= 0; });
}

}  // namespace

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

void Scheduler::applySettings(const ModelSettings& model, const Moment& now) {
    const DateTime time = reckoned(now);
    model_.set(model.frozenCopy());
    const bool wasInForce = isAny(std::exchange(inForce_, tasksInForce(model_, time)));
    calls_.apply(Activity::at(model_, time));
    if (wasInForce || isAny(inForce_)) calls_.changed();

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
    const auto comesBack = [&](const auto& source) { return Activity::comesBack(source, time); };
    if (std::ranges::any_of(model_.sources(), comesBack)) return calls_.bringBack(time);
    const std::vector<int> inForce = tasksInForce(model_, time);
    if (std::exchange(inForce_, inForce) == inForce) return;
    calls_.apply(Activity::at(model_, time));
    calls_.changed();
}

}  // namespace vardex

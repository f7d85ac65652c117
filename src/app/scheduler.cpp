#include "app/scheduler.h"

#include <algorithm>
#include <ctime>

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

void Scheduler::applySettings(const ModelSettings& model, const Moment& now) {
    const bool wasInForce = !inForce_.empty();
    model_.set(model.frozenCopy());
    inForce_ = tasksInForce(model_, reckoned(now));
    calls_.apply(scheduledModel(model_, inForce_));
    if (wasInForce || !inForce_.empty()) calls_.changed();

    const auto sources = model_.sources();
    if (std::any_of(sources.begin(), sources.end(), isScheduled))
        timer_.start();
    else
        timer_.stop();
}

/// When summer time ends, one hour comes twice. Whatever began or ended in it is not undone. A
/// clock that was put back is followed.
DateTime Scheduler::reckoned(const Moment& now) {
    const bool isHourRepeated = now.utcOffset < latest_.utcOffset && now.time <= latest_.time &&
                                now.time >= latest_.time.addSeconds(-3600);
    if (!isHourRepeated) latest_ = now;
    return latest_.time;
}

void Scheduler::step(const Moment& now) {
    const TasksInForce inForce = tasksInForce(model_, reckoned(now));
    if (inForce == inForce_) return;
    inForce_ = inForce;
    calls_.apply(scheduledModel(model_, inForce));
    calls_.changed();
}

}  // namespace vardex

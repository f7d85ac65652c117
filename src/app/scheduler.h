#pragma once

#include <QTimer>
#include <functional>

#include "app/schedule_rules.h"

namespace vardex {

/// Runs the model as the sources' schedules say: looks once a second which tasks are in force, and
/// applies the model again when they are others. Without a schedule the model runs as it is, and
/// no timer ticks. GUI thread only.
class Scheduler {
public:
    struct Actions {
        /// Makes a model run.
        std::function<void(const ModelSettings&)> apply;
        /// A schedule, not the user, has switched sources.
        std::function<void()> changed;
    };
    explicit Scheduler(Actions actions);

    void applySettings(const ModelSettings& model, DateTime now = DateTime::now());
    void stop() { timer_.stop(); }

    /// What the timer does.
    void step(DateTime now);

private:
    DateTime reckoned(DateTime now);

    Actions actions_;
    ModelSettings model_;
    TasksInForce inForce_;
    DateTime latest_;  ///< that the clock has shown
    QTimer timer_;
};

}  // namespace vardex

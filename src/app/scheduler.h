#pragma once

#include <QTimer>
#include <functional>

#include "runtime/settings_kinds.h"

namespace vardex {

/// Runs the model as the sources' schedules say: looks once a second which tasks are in force, and
/// applies the model again when they are others. Without a schedule the model runs as it is, and
/// no timer ticks. GUI thread only.
class Scheduler {
public:
    using Apply = std::function<void(const ModelSettingsNode&)>;
    /// `apply` makes a model run; `changed` hears when a schedule, not the user, switched sources.
    Scheduler(Apply apply, std::function<void()> changed);

    void applySettings(const ModelSettingsNode& model);
    void stop();

    /// For the timer, and for tests.
    void step(DateTime now);

private:
    Apply apply_;
    std::function<void()> changed_;
    ModelSettingsNode model_;
    std::vector<std::pair<int, int>> inForce_;
    QTimer timer_;
};

}  // namespace vardex

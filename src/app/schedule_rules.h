#pragma once

#include "settings/schedule_settings.h"
#include "settings/source_settings.h"

namespace vardex {

/// Whether the task rules its source at that time.
bool isInForce(const TaskSettings& task, DateTime now);

/// Whether two tasks rule at the same time. Only those that run once may not: one that repeats is
/// the rule, and another task its exception.
bool overlap(const TaskSettings& a, const TaskSettings& b);

/// A source has a schedule when it is switched on and holds at least one task.
bool isScheduled(const SourceSettings& source);

/// The tasks in force, each as the indices of its source and itself, in the order in which they
/// apply. The model has to be applied again only when they change.
using TasksInForce = std::vector<std::pair<int, int>>;
TasksInForce tasksInForce(const ModelSettings& model, DateTime now);

/// Makes of a source what the task wants. Later tasks win over earlier ones.
void applyTask(SourceSettings source, const TaskSettings& task);

/// A copy of the model as it has to run while these tasks are in force.
ModelSettings scheduledModel(const ModelSettings& model, const TasksInForce& tasks);

}  // namespace vardex

#pragma once

#include <map>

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

/// For the index of a source the index of the task that rules it now: the last one that is in
/// force. The model has to be applied again only when they change.
using TasksInForce = std::map<int, int>;
TasksInForce tasksInForce(const ModelSettings& model, DateTime now);

/// Makes of a source what the task wants.
void applyTask(SourceSettings source, const TaskSettings& task);

/// A copy of the model as it has to run while these tasks are in force.
ModelSettings scheduledModel(const ModelSettings& model, const TasksInForce& tasks);

}  // namespace vardex

#pragma once

#include "runtime/settings_kinds.h"

namespace vardex {

/// Whether the task rules its source at that time.
bool isInForce(const TaskSettings& task, DateTime now);

/// A source has a schedule when it is switched on and holds at least one task.
bool isScheduled(const SourceSettingsNode& source);

/// Which tasks are in force, as the indices of source and task: the model needs to be applied again
/// only when this changes.
std::vector<std::pair<int, int>> tasksInForce(const ModelSettingsNode& model, DateTime now);

/// Makes of a source what the task wants. Later tasks win over earlier ones.
void applyTask(SourceSettingsNode source, const TaskSettings& task);

/// A copy of the model as it has to run at that time.
ModelSettingsNode scheduledModel(const ModelSettingsNode& model, DateTime now);

}  // namespace vardex

#pragma once

#include <optional>
#include <vector>

#include "settings/action_settings.h"
#include "settings/processor_settings.h"
#include "settings/source_settings.h"

namespace vardex {

/// Where the user corrects a destination.
enum class DestinationField { Name, Kind, Target, Interval, HttpField, HttpFile };

struct DestinationFault {
    DestinationField field;
    String text;  ///< for the user
};

/// What stands in the way of a destination; nothing: it may be stored. What its processor and the
/// sources hold under its own id is the destination as it was.
std::optional<DestinationFault> findFault(const ActionSettings& action,
                                          const ProcessorSettings& processor,
                                          const std::vector<SourceSettings>& sources);

/// What is stored without being asked for: values of fields that the kind doesn't show, and those
/// that it cannot do without.
void completeDestination(ActionSettings action);

}  // namespace vardex

#pragma once

#include "runtime/settings_kinds.h"

namespace vardex {

/// What has to happen to the live objects of one sort so that they match new settings.
struct ObjectChanges {
    std::vector<std::uint32_t> removed;  ///< gone, or of another kind now
    std::vector<SettingsNode> created;
    std::vector<SettingsNode> changed;
    std::vector<std::uint32_t> kept;  ///< nothing to do: recordings and connections go on
};

/// The difference between two models, for all their objects, on or off: an object that is switched
/// off keeps living, idle.
struct ApplyPlan {
    ObjectChanges sources, processors, actions;
};

ApplyPlan planChanges(const ModelSettingsNode& applied, const ModelSettingsNode& wanted);

}  // namespace vardex

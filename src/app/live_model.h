#pragma once

#include "runtime/settings_pair.h"
#include "settings/source_settings.h"

namespace vardex {

class SourceRegistry;
class ProcessorRegistry;
class ActionRegistry;

/// Everything that runs because the settings say so: sources, processors and destinations.
class LiveModel {
public:
    LiveModel(SourceRegistry& sources, ProcessorRegistry& processors, ActionRegistry& actions);

    /// Creates, changes and removes exactly what differs from the model applied last. On the GUI
    /// thread; waits for removed objects, a second or two at most.
    void applySettings(const ModelSettings& model);
    /// The model that runs now, which the schedule may have changed. Nobody changes it.
    ModelSettings applied() const { return applied_; }

    /// Ends what only a preview or a dialog started.
    void removeUnapplied();
    /// Ends everything: sources first, so that no frame meets a missing destination.
    void clear();

    SourceRegistry& sources() { return sources_; }
    ProcessorRegistry& processors() { return processors_; }
    ActionRegistry& actions() { return actions_; }

private:
    /// What a dialog started to show the device that this source is to have now; 0: nothing.
    std::uint32_t previewInTheWayOf(const SourceSettings& element) const;

    SourceRegistry& sources_;
    ProcessorRegistry& processors_;
    ActionRegistry& actions_;
    ModelSettings applied_;
};

}  // namespace vardex

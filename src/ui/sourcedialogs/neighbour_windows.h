#pragma once

#include <cstdint>
#include <functional>

class QWidget;

namespace vardex {

class ActionSettings;
class AppContext;
class ProcessorSettings;
class SourceSettings;

/// The windows that dialogs open without knowing their folders; program/windows.cpp fills them in.
/// The button for one that is empty is greyed out. Each waits until its window has closed; true: it
/// has changed what it was given.
struct NeighbourWindows {
    std::function<bool(AppContext&, const SourceSettings& source, QWidget* owner)> editSchedule;
    /// The destinations of one of the source's processors.
    std::function<bool(AppContext&, const SourceSettings& source, ProcessorSettings& processor,
                       QWidget* owner)>
        editDestinations;
    /// One of them, by its id.
    std::function<bool(AppContext&, const SourceSettings& source, ProcessorSettings& processor,
                       std::uint32_t id, QWidget* owner)>
        editDestination;
    /// One that belongs to no processor yet, with what its kind needs the user for. What has become
    /// of it; empty: cancelled.
    std::function<ActionSettings(AppContext&, const ActionSettings& detached, QWidget* owner)>
        completeDestination;
};

}  // namespace vardex

#pragma once

#include <memory>

#include "frame/frame_road.h"
#include "platform/capture_hardware.h"
#include "runtime/events.h"
#include "runtime/settings_pair.h"
#include "settings/archive_settings.h"

namespace vardex {

class Boards;
class PluginManager;

/// What sources are made with. Each source keeps its own copy, so that one whose driver hangs at
/// the program's end still has everything it may touch. A test fills in what its sources use.
struct SourceContext : CaptureHardware {
    /// Where the frames go; the live model's processors.
    std::shared_ptr<FrameProcessors> processors;
    std::shared_ptr<SettingsPair<ArchiveSettings>> archiveSettings;
    /// What sources report to the user interface.
    std::shared_ptr<EventQueue> events;

    std::shared_ptr<Boards> boards;
    std::shared_ptr<PluginManager> plugins;
};

}  // namespace vardex

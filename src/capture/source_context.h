#pragma once

#include <memory>

#include "frame/frame_road.h"
#include "platform/capture_backend.h"
#include "platform/mic_monitor.h"
#include "platform/screen_grabber.h"
#include "platform/sound_capture.h"
#include "platform/still_devices.h"
#include "runtime/events.h"
#include "runtime/settings_kinds.h"
#include "runtime/settings_pair.h"

namespace vardex {

class DeviceMonitor;
class PluginManager;

/// What sources are made with. Each source keeps its own copy, so that one whose driver hangs at
/// the program's end still has everything it may touch. A test fills in what its sources use.
struct SourceContext {
    /// Where the frames go; the live model's processors.
    std::shared_ptr<FrameProcessors> processors;
    std::shared_ptr<SettingsPair<MainSettingsNode>> mainSettings;
    /// What sources report to the user interface.
    std::shared_ptr<EventQueue> events;

    std::shared_ptr<DeviceMonitor> deviceMonitor;
    std::shared_ptr<PluginManager> plugins;

    std::shared_ptr<CaptureBackend> devices;
    std::shared_ptr<SoundCapture> sound;
    std::shared_ptr<MicMonitor> microphones;
    std::shared_ptr<ScreenGrabber> screen;
    std::shared_ptr<StillDevices> stillDevices;
};

}  // namespace vardex

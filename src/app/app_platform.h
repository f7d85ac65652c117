#pragma once

#include <memory>

#include "platform/capture_backend.h"
#include "platform/instance_link.h"
#include "platform/mic_monitor.h"
#include "platform/power.h"
#include "platform/processes.h"
#include "platform/screen_grabber.h"
#include "platform/service_control.h"
#include "platform/sound_capture.h"
#include "platform/still_devices.h"

namespace vardex {

/// What the program uses of the operating system; tests put fakes in place. Any of it may be
/// missing.
struct AppPlatform {
    std::shared_ptr<InstanceLink> instances;
    std::shared_ptr<Processes> processes;
    std::shared_ptr<ServiceControl> services;
    std::shared_ptr<Power> power;
    std::shared_ptr<CaptureBackend> devices;
    std::shared_ptr<SoundCapture> sound;
    std::shared_ptr<MicMonitor> microphones;
    std::shared_ptr<ScreenGrabber> screen;
    std::shared_ptr<StillDevices> stillDevices;

    /// Once the data folder is known.
    static AppPlatform ofThisComputer();
};

}  // namespace vardex

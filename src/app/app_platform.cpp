#include "app/app_platform.h"

namespace vardex {

AppPlatform AppPlatform::ofThisComputer() {
    AppPlatform platform;
    platform.instances = makeInstanceLink();
    platform.processes = makeProcesses();
    platform.services = makeServiceControl();
    platform.power = makePower();
    platform.dialup = makeDialup();
    platform.devices = makeCaptureBackend();
    platform.sound = soundCapture();
    platform.microphones = makeMicMonitor();
    platform.screen = makeScreenGrabber();
    platform.stillDevices = makeStillDevices();
    return platform;
}

}  // namespace vardex

#include "capture/still_device_source.h"

namespace vardex {

PicturePtr StillDeviceSource::grab(const StopToken& interrupt) {
    if (!context().stillDevices) return nullptr;
    return Picture::fromImage(context().stillDevices->takePicture(settings().address(), interrupt));
}

}  // namespace vardex

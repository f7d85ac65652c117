#include "capture/device/first_device_source.h"

#include "capture/device/device_list.h"

namespace vardex {

PicturePtr FirstDeviceSource::grab(const StopToken& interrupt) {
    if (!isChosen_) {
        const auto names =
            boundedCall(std::chrono::seconds(5), interrupt, [backend = context().devices] {
                return DeviceList(backend->devices(DeviceKind::VideoInput)).names();
            });
        if (!names || names->isEmpty()) {
            context().devices->pause(interrupt, 10'000);  // or until the list of devices changes
            return nullptr;
        }
        isChosen_ = true;
        device_.want({.name = names->first()}, nullptr);
    }
    PicturePtr picture = device_.next(interrupt);
    if (!device_.isOpen()) isChosen_ = false;  // there may be another one by now
    return picture;
}

void FirstDeviceSource::onIdle() {
    device_.close();
    isChosen_ = false;
}

void FirstDeviceSource::checkDevicePresent() {
    device_.checkPresent();
    wake();
}

}  // namespace vardex

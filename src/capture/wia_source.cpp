#include "capture/wia_source.h"

namespace vardex {

PicturePtr WiaSource::grab(const StopToken& interrupt) {
    if (!context().stillDevices) return nullptr;
    return Picture::fromImage(
        context().stillDevices->takePicture(settings().sourceAddress(), interrupt));
}

}  // namespace vardex

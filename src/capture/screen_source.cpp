#include "capture/screen_source.h"

#include "texts/device_texts.h"

namespace vardex {

void ScreenSource::onStart() {
    if (context().screen) view_ = context().screen->watch();
}

void ScreenSource::onIdle() {
    view_.reset();
    isRefused_ = false;
}

PicturePtr ScreenSource::grab(const StopToken& interrupt) {
    if (!view_) return nullptr;
    PicturePtr picture = view_->grab(interrupt);
    isRefused_ = view_->isRefused();
    return picture;
}

const Text* ScreenSource::silenceReason() const {
    return isRefused_ ? &DeviceTexts::screenRefused : nullptr;
}

}  // namespace vardex

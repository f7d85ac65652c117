#include "capture/screen_source.h"

#include "texts/source_state.h"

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
    return isRefused_ ? &SourceStateTexts::screenRefused : nullptr;
}

}  // namespace vardex

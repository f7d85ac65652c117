#include "capture/screen_source.h"

#include "texts/source_state.h"

namespace vardex {

void ScreenSource::onStart() {
    if (context().screen) view_ = context().screen->watch();
}

void ScreenSource::onIdle() {
    view_.reset();
    reason_ = nullptr;
}

PicturePtr ScreenSource::grab(const StopToken& interrupt) {
    if (!view_) return nullptr;
    PicturePtr picture = view_->grab(interrupt);
    reason_ = view_->isRefused() ? &SourceStateTexts::screenRefused
              : view_->isAway()  ? &SourceStateTexts::screenAway
                                 : nullptr;
    return picture;
}

}  // namespace vardex

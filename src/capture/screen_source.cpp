#include "capture/screen_source.h"

namespace vardex {

PicturePtr ScreenSource::grab(const StopToken& /*interrupt*/) {
    return context().screen ? Picture::fromImage(context().screen->grab()) : nullptr;
}

}  // namespace vardex

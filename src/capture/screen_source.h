#pragma once

#include "capture/video_source.h"

namespace vardex {

/// Takes pictures of the primary screen.
class ScreenSource : public VideoSource {
public:
    using VideoSource::VideoSource;

protected:
    PicturePtr grab(const StopToken& interrupt) override;
};

}  // namespace vardex

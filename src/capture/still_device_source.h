#pragma once

#include "capture/video_source.h"

namespace vardex {

/// Has a scanner or a still camera take a picture each time.
class StillDeviceSource : public VideoSource {
public:
    using VideoSource::VideoSource;

protected:
    PicturePtr grab(const StopToken& interrupt) override;
};

}  // namespace vardex

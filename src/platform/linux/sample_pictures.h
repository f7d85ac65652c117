#pragma once

#include <gst/video/video.h>

#include "frame/picture.h"
#include "platform/linux/gst_objects.h"

namespace vardex {

/// Makes pictures of what a device delivers: JPEG is passed on as it is, everything else becomes
/// pixels. Only pictures that somebody takes cost anything.
class SamplePictures {
public:
    SamplePictures() = default;
    ~SamplePictures();
    SamplePictures(const SamplePictures&) = delete;
    SamplePictures& operator=(const SamplePictures&) = delete;

    /// Null for what is no picture.
    PicturePtr convert(GstSample* sample);

private:
    PicturePtr convertPixels(GstBuffer* buffer, const GstCaps* caps);

    GstVideoConverter* converter_ = nullptr;  ///< for the format below
    GstVideoInfo from_{}, to_{};
};

}  // namespace vardex

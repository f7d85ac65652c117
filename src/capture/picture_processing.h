#pragma once

#include "frame/video_frame.h"
#include "settings/image_settings.h"

namespace vardex {

/// Turns, scales and marks the frame's picture as the settings say. The frame gets a picture of its
/// own; one that needs nothing of this keeps the picture it has, undecoded if it is. Without a
/// picture afterwards when it could not be decoded.
void processFramePicture(VideoFrame& frame, const ImageSettings& settings);

/// The picture scaled by the factor and turned anticlockwise, in a frame that just holds it. Null
/// when nothing is left of it.
QImage turnPicture(const QImage& image, int degrees, double scale);
/// How large it makes a picture of that size.
QSize turnedSize(const QSize& picture, int degrees, double scale);

}  // namespace vardex

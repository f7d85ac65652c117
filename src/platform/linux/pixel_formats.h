#pragma once

#include <gst/gst.h>

#include "platform/capture_backend.h"

/// The picture formats that the program can take from a device, named by V4L2's codes.
namespace vardex::PixelFormats {

bool isKnown(std::uint32_t fourcc);

/// What a pipeline asks of a device: the format, or any known one. The caller owns the result.
GstCaps* caps(const std::optional<VideoFormat>& format);

}  // namespace vardex::PixelFormats

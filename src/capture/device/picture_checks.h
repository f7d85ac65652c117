#pragma once

#include "frame/picture.h"

/// What a device's pictures tell about the device.
namespace vardex::PictureChecks {

/// One grey, black or white all over: what a device shows while it has no picture.
bool isUniform(const Picture& picture);

/// Of what the device sent; equal for equal pictures.
std::uint32_t checksum(const Picture& picture);

}  // namespace vardex::PictureChecks

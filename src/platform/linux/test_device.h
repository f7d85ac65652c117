#pragma once

#include "platform/linux/video_device.h"

namespace vardex {

/// A simulated camera, for tests and for people without a camera, and a simulated board with two
/// inputs, only for tests. VARDEX_TEST_CAMERA=1 offers the camera, VARDEX_TEST_CAMERA=board both.
namespace TestDevices {

std::vector<DeviceInfo> list();
/// Null when the id is not one of them. All objects of one id share the device's settings.
std::unique_ptr<VideoDevice> open(const std::string& id);

}  // namespace TestDevices

}  // namespace vardex

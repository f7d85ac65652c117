#pragma once

#include "platform/capture_backend.h"
#include "platform/linux/v4l2_api.h"
#include "runtime/thread.h"

namespace vardex {

/// The video devices of the system: those that deliver pictures, by the place where they are
/// plugged in, so that "Camera #2" stays where it is.
class V4l2List {
public:
    explicit V4l2List(V4l2Api api, String sysFolder = QStringLiteral("/sys/class/video4linux"))
        : api_(std::move(api)), sysFolder_(std::move(sysFolder)) {}

    std::vector<DeviceInfo> devices() const;

private:
    V4l2Api api_;
    String sysFolder_;
};

/// Tells when video devices come or go, once for all that happens within half a second.
class V4l2Watch {
public:
    explicit V4l2Watch(std::function<void()> changed, String folder = QStringLiteral("/dev"));

private:
    void watch(Thread& thread);

    std::function<void()> changed_;
    String folder_;
    Thread thread_;
};

}  // namespace vardex

#pragma once

#include <QImage>
#include <memory>

#include "runtime/thread.h"

namespace vardex {

/// Scanners and cameras that take one picture at a time.
struct StillDevices {
    virtual ~StillDevices() = default;
    virtual StringList names() = 0;
    /// Null when the device fails or the stop comes first.
    virtual QImage takePicture(const String& name, const StopToken& stop) = 0;
};

std::unique_ptr<StillDevices> makeStillDevices();

}  // namespace vardex

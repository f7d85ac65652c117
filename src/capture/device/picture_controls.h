#pragma once

#include "platform/capture_backend.h"

namespace vardex {

/// The picture controls of a device: brightness and the like, numbered as in DeviceControls.
class PictureControls {
public:
    static constexpr int kProperties = 10;

    explicit PictureControls(DeviceControls& device) : device_(device) {}

    bool isSupported() const;
    Range range(int property) const;  ///< zeros when the device lacks it
    int value(int property) const;
    /// Sets the nearest value that the device knows; answers the one that it has afterwards.
    int setValue(int property, int value, bool automatic);
    /// All of them to the device's own defaults.
    void resetAll();

    /// The value on the device's grid of steps, which begins at its least value.
    static int fit(int value, const Range& range);

private:
    DeviceControls& device_;
};

}  // namespace vardex

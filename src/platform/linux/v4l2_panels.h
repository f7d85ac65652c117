#pragma once

#include "platform/capture_backend.h"
#include "platform/linux/v4l2_api.h"

namespace vardex {

/// The panels of a V4L2 device.
class V4l2Panels {
public:
    /// The handle must outlive this object.
    explicit V4l2Panels(const V4l2Handle& device) : device_(device) {}

    std::vector<DeviceControls::PanelControl> list(DevicePanel panel) const;
    bool set(DevicePanel panel, std::uint32_t id, int value) const;

    /// A text of the driver, at most as long as its field.
    template <std::size_t size>
    static String textOf(const unsigned char (&field)[size]) {
        const char* text = reinterpret_cast<const char*>(field);
        return toString(ByteString(text, static_cast<int>(strnlen(text, size))));
    }

private:
    using Control = DeviceControls::PanelControl;

    std::vector<Control> tuner() const;
    std::vector<Control> inputsAndStandards() const;
    std::vector<Control> deviceControls(bool sound) const;

    const V4l2Handle& device_;
};

}  // namespace vardex

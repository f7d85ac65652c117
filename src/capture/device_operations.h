#pragma once

#include <utility>
#include <vector>

#include "platform/capture_backend.h"
#include "runtime/text.h"

namespace vardex {

/// What windows may ask of the device behind a running source. A source that has no such device
/// keeps these answers, which mean "not supported". Called on the GUI thread.
struct DeviceOperations {
    virtual ~DeviceOperations() = default;

    virtual bool isDeviceOpen() const { return true; }
    /// The system's list of devices changed. Only tells the source; does not wait for the device.
    virtual void checkDevicePresent() {}

    /// More than one input.
    virtual bool hasSeveralInputs() const { return false; }
    virtual bool hasTvTuner() const { return false; }
    virtual std::pair<int, int> tvChannelRange() const { return {0, 0}; }
    virtual int tvChannel() const { return 0; }
    virtual void setTvChannel(int /*channel*/) {}

    /// Picture controls, numbered as in DeviceControls.
    virtual bool hasPictureControls() const { return false; }
    virtual std::pair<int, int> pictureControlRange(int /*property*/) const { return {0, 0}; }
    virtual int pictureControlValue(int /*property*/) const { return 0; }
    /// Answers the value that the device has afterwards.
    virtual int setPictureControl(int /*property*/, int /*value*/, bool /*automatic*/) { return 0; }
    virtual void resetPictureControls() {}

    /// The formats to choose from; the settings hold an index into this list.
    virtual StringList formatDescriptions() const { return {}; }

    /// The controls of a panel (2 tuner, 3 sound, 4 inputs, 5 picture) for a window to show, and
    /// their state as the settings keep it.
    virtual std::vector<DeviceControls::PanelControl> panel(int /*kind*/) const { return {}; }
    virtual bool setPanelControl(int /*kind*/, std::uint32_t /*id*/, int /*value*/) {
        return false;
    }
    virtual String panelState(int /*kind*/) const { return {}; }
};

}  // namespace vardex

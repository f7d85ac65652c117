#pragma once

#include <vector>

#include "runtime/name.h"
#include "runtime/text.h"

namespace vardex {

/// A device as the system sees it: how it calls itself, and where it is plugged in.
struct PlacedDevice {
    String make, place;
};

/// Names that people choose and settings store. Of several devices of one make the second is
/// "Camera #2", and so on.
///
/// A name belongs to a place for good: when one camera is unplugged, another one never shows under
/// its name. Only the single one of its make may move to another socket.
class DeviceNames {
public:
    /// One for each device, in their order.
    StringList of(const std::vector<PlacedDevice>& devices);

    /// What is known, a line for each place.
    String text() const;
    static DeviceNames read(const String& text);

private:
    struct Entry {
        String make, place;
        int number;
    };
    std::vector<Entry> entries_;
};

/// The names of this computer's devices of that sort, as the data folder remembers them. On any
/// thread.
StringList namesOfDevices(const Name& sort, const std::vector<PlacedDevice>& devices);

}  // namespace vardex

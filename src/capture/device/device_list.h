#pragma once

#include "platform/capture_backend.h"

namespace vardex {

/// Devices of one sort, to be found by the names that people choose and settings store.
class DeviceList {
public:
    explicit DeviceList(std::vector<DeviceInfo> devices) : devices_(std::move(devices)) {}

    StringList names() const;
    /// Null when there is none.
    const DeviceInfo* findByName(const String& name) const;
    /// Whether the name is in the list, however it is capitalised.
    bool containsName(const String& name) const;

private:
    std::vector<DeviceInfo> devices_;
};

}  // namespace vardex

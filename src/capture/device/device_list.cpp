#include "capture/device/device_list.h"

namespace vardex {

StringList DeviceList::names() const {
    StringList names;
    for (const DeviceInfo& device : devices_) names.append(device.label);
    return names;
}

const DeviceInfo* DeviceList::findByName(const String& name) const {
    const auto place = names().indexOf(name);
    return place < 0 ? nullptr : &devices_[static_cast<std::size_t>(place)];
}

bool DeviceList::containsName(const String& name) const {
    return names().contains(name, Qt::CaseInsensitive);
}

}  // namespace vardex

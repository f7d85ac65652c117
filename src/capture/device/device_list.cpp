#include "capture/device/device_list.h"

#include "runtime/lists.h"
#include "runtime/names.h"

namespace vardex {

StringList DeviceList::makeUnique(const StringList& labels) {
    StringList unique;
    for (int i = 0; i < labels.size(); ++i) {
        const auto earlier = labels.mid(0, i).count(labels[i]);
        unique.append(earlier == 0 ? labels[i]
                                   : labels[i] + Marks::sameNameNumber + formatInt(earlier + 1));
    }
    return unique;
}

StringList DeviceList::names() const {
    StringList labels;
    for (const DeviceInfo& device : devices_) labels.append(device.label);
    return makeUnique(labels);
}

const DeviceInfo* DeviceList::findByName(const String& name) const {
    const auto place = names().indexOf(name);
    return place < 0 ? nullptr : &devices_[static_cast<std::size_t>(place)];
}

bool DeviceList::containsName(const String& name) const { return containsNoCase(names(), name); }

}  // namespace vardex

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

const DeviceInfo* DeviceList::findNth(const String& label, int occurrence) const {
    for (const DeviceInfo& device : devices_)
        if (device.label == label && --occurrence == 0) return &device;
    return nullptr;
}

const DeviceInfo* DeviceList::findByName(const String& name) const {
    const int mark = lastIndexOf(name, Marks::sameNameNumber);
    if (mark < 0) return findNth(name, 1);
    const String number = name.mid(mark + String(Marks::sameNameNumber).size());
    const int occurrence = toInt(number, 1);
    return findNth(occurrence > 1 ? name.left(mark) : name, occurrence);
}

bool DeviceList::containsName(const String& name) const { return containsNoCase(names(), name); }

}  // namespace vardex

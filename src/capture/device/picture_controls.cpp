#include "capture/device/picture_controls.h"

#include <algorithm>

namespace vardex {

bool PictureControls::isSupported() const {
    for (int property = 0; property < kProperties; ++property)
        if (device_.range(property)) return true;
    return false;
}

Range PictureControls::range(int property) const {
    return device_.range(property).value_or(Range{0, 0, 0, 0});
}

int PictureControls::value(int property) const { return device_.value(property).value_or(0); }

int PictureControls::fit(int value, const Range& range) {
    const int inside = std::clamp(value, range.min, std::max(range.min, range.max));
    if (range.step <= 0) return inside;
    const int beyondStep = (inside - range.min) % range.step;
    const int below = inside - beyondStep;
    return beyondStep > range.step / 2 ? std::min(below + range.step, range.max) : below;
}

int PictureControls::setValue(int property, int value, bool automatic) {
    const Range known = range(property);
    if (known.step > 0) {
        const int wanted = fit(value, known);
        if (automatic || wanted != this->value(property)) device_.set(property, wanted, automatic);
    }
    return this->value(property);
}

void PictureControls::resetAll() {
    for (int property = 0; property < kProperties; ++property)
        setValue(property, range(property).def, false);
}

}  // namespace vardex

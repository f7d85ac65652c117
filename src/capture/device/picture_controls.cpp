#include "capture/device/picture_controls.h"

#include <algorithm>

namespace vardex {

namespace {

constexpr PictureProperty kAll[] = {PictureProperty::Brightness, PictureProperty::Contrast,
                                    PictureProperty::Hue,        PictureProperty::Saturation,
                                    PictureProperty::Sharpness,  PictureProperty::Gamma,
                                    PictureProperty::Color,      PictureProperty::WhiteBalance,
                                    PictureProperty::Backlight,  PictureProperty::Gain};

}  // namespace

bool PictureControls::isSupported() const {
    return std::ranges::any_of(
        kAll, [this](PictureProperty property) { return device_.range(property).has_value(); });
}

Range PictureControls::range(PictureProperty property) const {
    return device_.range(property).value_or(Range{0, 0, 0, 0});
}

int PictureControls::value(PictureProperty property) const {
    return device_.value(property).value_or(0);
}

int PictureControls::fit(int value, const Range& range) {
    const int inside = std::clamp(value, range.min, std::max(range.min, range.max));
    if (range.step <= 0) return inside;
    const int beyondStep = (inside - range.min) % range.step;
    const int below = inside - beyondStep;
    return beyondStep > range.step / 2 ? std::min(below + range.step, range.max) : below;
}

int PictureControls::setValue(PictureProperty property, int value, bool automatic) {
    const Range known = range(property);
    if (known.step > 0) {
        const int wanted = fit(value, known);
        if (automatic || wanted != this->value(property)) device_.set(property, wanted, automatic);
    }
    return this->value(property);
}

}  // namespace vardex

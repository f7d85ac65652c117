#pragma once

#include <QFont>
#include <QRect>

#include "ui/framework/dialog_template.h"

namespace vardex {
inline namespace framework {

/// From dialog units to pixels: four units are a character's mean width, eight its height.
class DialogUnits {
public:
    explicit DialogUnits(const QFont& font);

    int x(int units) const { return qRound(units * width_ / 4); }
    int y(int units) const { return qRound(units * height_ / 8); }
    QRect rect(const Place& place) const {
        return {x(place.x), y(place.y), x(place.width), y(place.height)};
    }
    /// For lengths given in pixels of the standard font, whose characters are 6 wide.
    int scaled(int pixels) const { return qRound(pixels * width_ / 6); }

private:
    double width_, height_;
};

}  // namespace framework
}  // namespace vardex

#include "ui/archiveviewer/photo_speed.h"

#include <algorithm>
#include <cstdlib>

namespace vardex {

PhotoSpeed PhotoSpeed::at(int position) {
    constexpr int kPassedOver[] = {0, 4, 16, 64, 128};
    const int distance = std::min(std::abs(position - kMiddle), kMiddle);
    PhotoSpeed speed;
    speed.isBackward = position < kMiddle;
    if (distance > 0) speed.period = Milliseconds(std::max(10, 500 - 100 * distance));
    speed.passedOver = kPassedOver[std::max(0, distance - 5)];
    return speed;
}

String PhotoSpeed::text() const {
    String text = String::number(1000 / period.count());
    if (isBackward) text.prepend(u'-');
    if (passedOver > 0) text += u" x%1"_s.arg(passedOver);
    return text;
}

}  // namespace vardex

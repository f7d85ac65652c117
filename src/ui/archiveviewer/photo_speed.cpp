#include "ui/archiveviewer/photo_speed.h"

#include <algorithm>
#include <cstdlib>

#include "texts/archive_viewer.h"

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
    const String pictures = String::number(1000 / period.count());
    String text = PhotoPageTexts::perSecond(isBackward ? u'-' + pictures : pictures);
    if (passedOver > 0) text += u" x%1"_s.arg(passedOver);
    return text;
}

}  // namespace vardex

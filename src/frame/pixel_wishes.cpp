#include "frame/pixel_wishes.h"

namespace vardex {

void PixelWishes::add(const QSize& room, std::int64_t now) {
    const std::lock_guard guard(mutex_);
    std::erase_if(wishes_, [&](const Wish& each) { return each.room == room || !each.holds(now); });
    wishes_.push_back({room, now});
}

QSize PixelWishes::largest(std::int64_t now) const {
    const std::lock_guard guard(mutex_);
    QSize largest;
    for (const Wish& each : wishes_)
        if (each.holds(now)) largest = largest.expandedTo(each.room);
    return largest;
}

}  // namespace vardex

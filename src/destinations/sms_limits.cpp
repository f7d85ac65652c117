#include "destinations/sms_limits.h"

#include <algorithm>

namespace vardex {

/// A window begins with its first SMS.
int SmsLimits::Window::left(std::int64_t tick) {
    if (tick - begin >= lengthMs) count = 0;
    return std::max(limit - count, 0);
}

int SmsLimits::left(std::int64_t tick) { return std::min(hour_.left(tick), day_.left(tick)); }

void SmsLimits::count(std::int64_t tick) {
    for (Window* window : {&hour_, &day_}) {
        window->left(tick);
        if (window->count++ == 0) window->begin = tick;
    }
}

void SmsLimits::restore(const SmsQueueSettings& settings, DateTime now, std::int64_t tick) {
    const auto restored = [&](Window& window, DateTime begin, int count) {
        const std::int64_t age = (now.totalSeconds() - begin.totalSeconds()) * 1000;
        if (!begin.isSet() || age < 0 || age >= window.lengthMs) return;
        window.begin = tick - age;
        window.count = count;
    };
    restored(hour_, settings.hourStart(), settings.hourCount());
    restored(day_, settings.periodStart(), settings.periodCount());
}

void SmsLimits::store(SmsQueueSettings& settings, DateTime now, std::int64_t tick) const {
    const auto beginOf = [&](const Window& window) {
        return window.count > 0 ? now.addSeconds((window.begin - tick) / 1000) : DateTime();
    };
    settings.setHourStart(beginOf(hour_));
    settings.setHourCount(hour_.count);
    settings.setPeriodStart(beginOf(day_));
    settings.setPeriodCount(day_.count);
}

}  // namespace vardex

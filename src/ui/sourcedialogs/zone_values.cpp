#include "ui/sourcedialogs/zone_values.h"

#include <algorithm>
#include <iterator>

namespace vardex {

int holdSeconds(int position) { return position < 60 ? position + 1 : (position - 58) * 60; }

int holdPosition(int seconds) { return seconds <= 60 ? seconds - 1 : seconds / 60 + 58; }

namespace {
constexpr int kAbsences[] = {1,   2,    5,    10,   30,    60,    120,  300,
                             600, 1800, 3600, 7200, 18000, 36000, 86400};
constexpr int kTenSeconds = 3;
}  // namespace

int absenceSeconds(int choice) {
    const bool isThere = choice >= 0 && choice < static_cast<int>(std::size(kAbsences));
    return kAbsences[isThere ? choice : kTenSeconds];
}

int absenceChoice(int seconds) {
    if (seconds < 1) return kTenSeconds;
    const auto longer = std::upper_bound(std::begin(kAbsences), std::end(kAbsences), seconds);
    return static_cast<int>(longer - std::begin(kAbsences)) - 1;
}

int MotionLevel::step(int level, std::int64_t nowMs) {
    const bool isDue = nowMs - refreshed_ > 1000;
    if (isDue) refreshed_ = nowMs;
    if (isDue || level > shown_ || level < shown_ - 10) shown_ = level;
    return shown_;
}

}  // namespace vardex

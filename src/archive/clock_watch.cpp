#include "archive/clock_watch.h"

#include <algorithm>

#include "runtime/key_store.h"

namespace vardex {

namespace {

/// Every clock is put right by some seconds now and then.
constexpr std::int64_t kTolerance = 300;
constexpr std::int64_t kMinuteMs = 60'000, kDayMs = 1440 * kMinuteMs;

/// The minutes that are left, while the program runs: a time of day would be as wrong as the clock.
const String kMinutesLeft = u"clock-doubtful-minutes"_s;

}  // namespace

bool ClockWatch::wasSet(std::int64_t clockSeconds, std::int64_t ticksMs) {
    const std::int64_t ahead = clockSeconds - ticksMs / 1000;
    if (!ahead_) takeUp(ticksMs);
    const std::int64_t before = ahead_.value_or(ahead);
    const bool moved = ahead > before + kTolerance || ahead < before - kTolerance;
    if (moved) doubtfulUntil_ = ticksMs + kDayMs;
    if (moved || !ahead_) ahead_ = ahead;
    keep(ticksMs);
    return moved;
}

void ClockWatch::takeUp(std::int64_t ticksMs) {
    if (!keys_) return;
    const std::int64_t left = toUnsigned(toString(keys_->get(kMinutesLeft))) * kMinuteMs;
    doubtfulUntil_ = ticksMs + std::min(left, kDayMs);
}

void ClockWatch::keep(std::int64_t ticksMs) const {
    if (!keys_) return;
    const std::int64_t left = std::max<std::int64_t>(doubtfulUntil_ - ticksMs, 0);
    const ByteString minutes = ByteString::number((left + kMinuteMs - 1) / kMinuteMs);
    if (left == 0)
        keys_->erase(kMinutesLeft);
    else if (minutes != keys_->get(kMinutesLeft))
        keys_->put(kMinutesLeft, minutes);
}

}  // namespace vardex

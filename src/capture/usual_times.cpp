#include "capture/usual_times.h"

#include <algorithm>
#include <utility>

namespace vardex {

void UsualTimes::setInterval(Milliseconds interval) {
    if (std::exchange(interval_, interval) != interval) due_.reset();
}

void UsualTimes::resume(std::int64_t now) {
    if (due_ && *due_ <= now) due_.reset();
    failures_ = 0;
}

void UsualTimes::ask(std::int64_t now) {
    asked_ = now;
    if (!due_) due_ = now;
}

void UsualTimes::take(VideoFrame& frame) {
    constexpr std::int64_t kHiccupMs = 60'000;
    frame.isAfterGap =
        std::exchange(failures_, 0) > 0 && frame.tickCount - failingSince_ > kHiccupMs;
    if (!areRare()) return;
    // One that was asked for a little too early, and comes a little late, is the usual one.
    const bool isBetween = frame.tickCount < *due_;
    if (!isBetween) due_ = usualTimeAfter(asked_, *due_, interval_);
    const std::int64_t sinceUsualMs = frame.tickCount - (*due_ - interval_.count());
    (isBetween ? frame.betweenMs : frame.lateMs) = sinceUsualMs;
}

Milliseconds UsualTimes::pauseAfterFailure(std::int64_t now) const {
    const Milliseconds pause = pauseAfterFailures(failures_, interval_);
    const bool isBetween = areRare() && due_ && now < *due_;
    return isBetween ? std::min(pause, Milliseconds(*due_ - now)) : pause;
}

Milliseconds pauseAfterFailures(int failures, Milliseconds interval) {
    constexpr Milliseconds kFirst{10'000};
    constexpr int kMostDoublings = 20;
    return std::min(interval, kFirst * (1 << std::clamp(failures - 1, 0, kMostDoublings)));
}

std::int64_t usualTimeAfter(std::int64_t tick, std::int64_t first, Milliseconds interval) {
    return first + ((tick - first) / interval.count() + 1) * interval.count();
}

}  // namespace vardex

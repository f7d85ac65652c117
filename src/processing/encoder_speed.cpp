#include "processing/encoder_speed.h"

#include <algorithm>

namespace vardex {

namespace {

constexpr double kThinkEveryMs = 2000;
/// A level costs up to three times as much as the next faster one; between these two shares of the
/// time nothing changes.
constexpr double kBusyShare = 0.4;
constexpr double kIdleShare = 0.1;

}  // namespace

bool EncoderSpeed::step(double busyMs, double shownMs) {
    busyMs_ += busyMs;
    shownMs_ += shownMs;
    if (shownMs_ < kThinkEveryMs) return false;
    const double share = busyMs_ / shownMs_;
    busyMs_ = shownMs_ = 0;
    const int before = level_;
    if (share > kBusyShare)
        level_ = std::min(level_ + 1, fastest_);
    else if (share < kIdleShare)
        level_ = std::max(level_ - 1, 0);
    return level_ != before;
}

}  // namespace vardex

#include "archive/cleanup_steps.h"

#include <algorithm>

namespace vardex {

std::int64_t CleanupSteps::next(std::int64_t freeMb, std::int64_t recentMb, std::int64_t nowMs) {
    constexpr std::int64_t kSmallMb = 10;
    const std::int64_t smallMb = std::max(kSmallMb, 2 * recentMb);
    // New recordings may have used it at once. A disk that says the same as before may be late.
    const std::int64_t usedMb =
        freeMb == freeMb_ ? 0 : std::max<std::int64_t>(recentMb - recentMb_, 0);
    const std::int64_t helpedBytes =
        std::max(deleted_.regainedBytes, (freeMb - freeMb_ + usedMb) << 20);
    hasHelped_ = 2 * helpedBytes >= deleted_.bytes;
    if (!hasHelped_ && nowMs < nextSmallAt_) return 0;
    recentMb_ = recentMb;
    return allowedMb_ = std::max(smallMb, hasHelped_ ? deleted_.bytes >> 19 : 0);
}

void CleanupSteps::noteDeleted(std::int64_t freeMb, const Deleted& deleted, std::int64_t nowMs) {
    constexpr std::int64_t kMinuteMs = 60'000;
    freeMb_ = freeMb;
    deleted_ = deleted;
    // A long video counts as many steps.
    const std::int64_t steps = std::max<std::int64_t>((deleted.bytes >> 20) / allowedMb_, 1);
    nextSmallAt_ = nowMs + steps * kMinuteMs;
}

}  // namespace vardex

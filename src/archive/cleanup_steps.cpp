#include "archive/cleanup_steps.h"

#include <algorithm>

namespace vardex {

std::int64_t CleanupSteps::next(std::int64_t freeMb, std::int64_t recentMb, std::int64_t nowMs) {
    constexpr std::int64_t kSmallMb = 10;
    hasHelped_ = 2 * std::max<std::int64_t>(freeMb - freeMb_, 0) >= inDoubtMb_;
    if (!hasHelped_ && nowMs < nextSmallAt_) return 0;
    return allowedMb_ = std::max({kSmallMb, 2 * recentMb, hasHelped_ ? 2 * inDoubtMb_ : 0});
}

void CleanupSteps::noteDeleted(std::int64_t freeMb, std::int64_t bytesInDoubt, std::int64_t nowMs) {
    constexpr std::int64_t kMinuteMs = 60'000;
    freeMb_ = freeMb;
    inDoubtMb_ = bytesInDoubt >> 20;
    // A long video counts as many steps.
    nextSmallAt_ = nowMs + std::max<std::int64_t>(inDoubtMb_ / allowedMb_, 1) * kMinuteMs;
}

}  // namespace vardex

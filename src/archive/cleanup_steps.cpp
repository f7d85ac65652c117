#include "archive/cleanup_steps.h"

#include <algorithm>

namespace vardex {

namespace {

constexpr std::int64_t kSmallMb = 10;
constexpr std::int64_t kMinuteMs = 60'000, kHourMs = 60 * kMinuteMs;

}  // namespace

std::int64_t CleanupSteps::next(const Disk& disk, std::int64_t recentMb, std::int64_t nowMs) {
    if (disk.freeMb != told_.freeMb) {
        isDiskLate_ = disk.writtenMb - told_.writtenMb > recentMb;
        told_ = disk;
    }
    const std::int64_t shownMb = std::max<std::int64_t>(disk.freeMb - before_.freeMb, 0) +
                                 disk.writtenMb - before_.writtenMb;
    if (2 * shownMb >= deletedMb_) waitMs_ = 0;
    const std::int64_t smallMb = std::max(kSmallMb, 2 * recentMb), passed = nowMs - deletedAt_;
    if (!hasHelped()) return passed < waitMs_ ? 0 : smallMb;
    return passed < kHourMs ? std::max(smallMb, 2 * deletedMb_) : smallMb;
}

void CleanupSteps::noteDeleted(const Disk& disk, std::int64_t megabytes, std::int64_t nowMs) {
    before_ = disk;
    deletedMb_ = megabytes;
    deletedAt_ = nowMs;
    waitMs_ = std::clamp(2 * waitMs_, kMinuteMs, kHourMs);
}

}  // namespace vardex

#pragma once

#include <cstdint>

namespace vardex {

struct Deleted {
    int files = 0;
    std::int64_t bytes = 0;
    std::int64_t regainedBytes = 0;  ///< those that are free for sure
};

/// How fast old recordings make room for new ones. The first step is small, and each that has
/// helped allows one twice as large. If one does not seem to help, because a snapshot or a recycle
/// bin keeps what was deleted or others fill the disk, only small ones follow, one a minute: doubt
/// makes it slow, but never ends a recording.
class CleanupSteps {
public:
    /// The megabytes that may be deleted now; 0: not yet. `recentMb` is what recordings took in the
    /// last two minutes.
    std::int64_t next(std::int64_t freeMb, std::int64_t recentMb, std::int64_t nowMs);
    /// `freeMb` is what was free before.
    void noteDeleted(std::int64_t freeMb, const Deleted& deleted, std::int64_t nowMs);
    /// Whether the last step has helped, as far as next() knows.
    bool hasHelped() const { return hasHelped_; }

private:
    std::int64_t allowedMb_ = 1;
    std::int64_t freeMb_ = 0, recentMb_ = 0;  ///< before the last step
    Deleted deleted_;
    std::int64_t nextSmallAt_ = 0;
    bool hasHelped_ = true;
};

}  // namespace vardex

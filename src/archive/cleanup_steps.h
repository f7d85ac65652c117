#pragma once

#include <cstdint>

namespace vardex {

/// How fast old recordings go whose space may not come back, because a snapshot or a recycle bin
/// keeps them. The first step is small, and each that has helped allows one twice as large. If one
/// does not seem to help, only small ones follow, one a minute: doubt makes it slow, but never ends
/// a recording.
class CleanupSteps {
public:
    /// The megabytes in doubt that may be deleted now; 0: nothing yet. `recentMb` is what
    /// recordings took in the last two minutes.
    std::int64_t next(std::int64_t freeMb, std::int64_t recentMb, std::int64_t nowMs);
    /// `freeMb` is what was free before.
    void noteDeleted(std::int64_t freeMb, std::int64_t bytesInDoubt, std::int64_t nowMs);
    /// Whether the last step has helped, as far as next() knows.
    bool hasHelped() const { return hasHelped_; }

private:
    std::int64_t allowedMb_ = 1;
    std::int64_t freeMb_ = 0;  ///< before the last step
    std::int64_t inDoubtMb_ = 0;
    std::int64_t nextSmallAt_ = 0;
    bool hasHelped_ = true;
};

}  // namespace vardex

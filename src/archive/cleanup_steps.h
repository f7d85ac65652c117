#pragma once

#include <cstdint>

namespace vardex {

/// How much may be deleted to make room. A disk may report its free space wrongly or late, and
/// snapshots or a recycle bin may keep what was deleted. So each deletion has to show before the
/// next one: as free space, or as new recordings, since others may fill the disk meanwhile. The
/// first one is small, and each that has helped allows one twice as large.
class CleanupSteps {
public:
    struct Disk {
        std::int64_t freeMb = 0;
        std::int64_t writtenMb = 0;  ///< ArchiveSpace::writtenMb()
    };
    /// The megabytes that may be deleted now; 0 while the last deletion has not shown. After a
    /// minute in vain, another small one may follow, then after two, four and so on, up to an hour.
    /// `recentMb` is what recordings took in the last two minutes.
    std::int64_t next(const Disk& disk, std::int64_t recentMb, std::int64_t nowMs);
    /// `disk` is what it was like before.
    void noteDeleted(const Disk& disk, std::int64_t megabytes, std::int64_t nowMs);
    /// Whether the last deletion has shown, as far as next() knows.
    bool hasHelped() const { return waitMs_ == 0; }
    /// Whether the disk tells its free space only every few minutes, as folders on servers do.
    bool isDiskLate() const { return isDiskLate_; }

private:
    Disk before_;
    std::int64_t deletedMb_ = 0, deletedAt_ = 0;
    std::int64_t waitMs_ = 0;  ///< 0: it has shown
    Disk told_;                ///< when its free space last changed
    bool isDiskLate_ = false;
};

}  // namespace vardex

#include "archive/cleanup_steps.h"

#include <gtest/gtest.h>

#include <deque>

#include "archive/cleanup_plan.h"
#include "archive/recent_bytes.h"

namespace vardex {
namespace {

constexpr int kReserveMb = 100, kFileMb = 3, kFiles = 300;

/// A disk full of old recordings, on which ten cameras begin to record, a megabyte per second
/// together.
struct FullDisk {
    int reportsAfter = 0;         ///< seconds after which it tells what is free
    int reportsEvery = 1;         ///< seconds between which it repeats the same
    bool keepsDeleted = false;    ///< in snapshots or a recycle bin
    int wrongUntil = 0;           ///< until this second it says that nothing is free
    int othersMb = 0;             ///< written by other programs each second
    int freeMb = kReserveMb + 5;  ///< at the beginning

    void runSecond() {
        ++now;
        if (reportedMb() > kReserveMb && freeMb > 0) {
            --freeMb;
            ++saved;
            recent.add(1 << 20, now * 1000);
        } else {
            ++lost;
        }
        freeMb -= std::min(othersMb, std::max(freeMb, 0));
        if (now % reportsEvery == 0) reports.push_back(freeMb);
        if (reports.size() > std::size_t(reportsAfter) + 1) reports.pop_front();
        const bool isLow = reportedMb() - kReserveMb <= recentMb();
        if (now % (isLow ? 3 : 60) == 0) cleanUp();
    }
    std::int64_t reportedMb() const {
        if (now < wrongUntil) return 0;
        const bool isLate = reportsAfter > 0 || reportsEvery > 1;
        return isLate && !reports.empty() ? reports.front() : freeMb;
    }
    std::int64_t recentMb() const { return recent.sum(now * 1000) >> 20; }

    /// As ArchiveMaintenance does it.
    void cleanUp() {
        ArchiveSettings settings;
        settings.ensureDefault();
        settings.setMinFreeMb(kReserveMb);
        settings.setMaxAge(1);
        settings.setMaxAgeUnitHours(1);
        while (true) {
            const CleanupSteps::Disk disk{reportedMb(), saved};
            const std::int64_t mostMb = steps.next(disk, recentMb(), now * 1000);
            const CleanupPlan plan = planForRoom(
                settings, {disk.freeMb, recentMb(), false, 0, steps.isDiskLate()}, 2 * kEarliest);
            if (plan.leastBytes >> 20 > kept * kFileMb) return;
            const int files = static_cast<int>(
                std::min<std::int64_t>(kept, std::min(plan.bytes >> 20, mostMb) / kFileMb + 1));
            if (!plan.isDue() || mostMb == 0 || files == 0) return;
            kept -= files;
            if (!keepsDeleted) freeMb += files * kFileMb;
            steps.noteDeleted(disk, files * kFileMb, now * 1000);
        }
    }

    CleanupSteps steps = {};
    RecentBytes recent = {};
    std::deque<int> reports = {};
    int now = 0, kept = kFiles, saved = 0, lost = 0;
};

TEST(CleanupSteps, MakeRoomForAllThatIsRecordedAndDeleteLittleInVain) {
    const struct {
        const char* what;
        FullDisk disk;
        int leastKept, mostLost;  ///< old files, and seconds of new recordings
    } cases[] = {
        {"an ordinary disk", {}, 110, 0},
        {"reports after half a minute", {.reportsAfter = 30}, 110, 10},
        {"reports after four minutes", {.reportsAfter = 240}, 1, 10},
        {"keeps what is deleted", {.keepsDeleted = true}, 270, 300},
        {"reports nonsense", {.wrongUntil = 9, .freeMb = 5000}, 290, 10},
        {"others write, too", {.othersMb = 1}, 1, 10},
        {"others have filled it", {.freeMb = -300}, 1, 10},
        {"others have filled it for good", {.freeMb = -5000}, 300, 300},
    };
    for (const auto& each : cases) {
        FullDisk disk = each.disk;
        for (int second = 0; second < 300; ++second) disk.runSecond();
        EXPECT_GE(disk.kept, each.leastKept) << each.what;
        EXPECT_LE(disk.lost, each.mostLost) << each.what;
    }
}

TEST(CleanupSteps, KeepEnoughFreeOnAServerThatTellsItEveryFiveMinutes) {
    FullDisk disk{.reportsEvery = 300};
    disk.kept = 5000;
    while (disk.now < 3600) disk.runSecond();  // it finds out how late that is
    disk.lost = 0;
    while (disk.now < 10'000) disk.runSecond();
    EXPECT_EQ(disk.lost, 0);
    EXPECT_GT(disk.kept, 1500) << "few more go than come";
}

}  // namespace
}  // namespace vardex

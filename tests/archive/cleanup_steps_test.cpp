#include "archive/cleanup_steps.h"

#include <gtest/gtest.h>

#include <deque>

#include "archive/cleanup_plan.h"
#include "archive/recent_bytes.h"

namespace vardex {
namespace {

constexpr int kReserveMb = 100, kFileMb = 3, kFiles = 1500;

/// A disk full of old recordings, on which ten cameras begin to record.
struct FullDisk {
    bool isBelieved = true;               ///< it promises what becomes free
    int reportsEvery = 1;                 ///< seconds between which it repeats the same
    int keepsUntil = 0;                   ///< until this second, a snapshot keeps what is deleted
    int wrongUntil = 0;                   ///< until this second, it says that nothing is free
    int othersMb = 0;                     ///< written by other programs each second ...
    int othersFrom = 0, othersUntil = 0;  ///< ... between these
    int leastFreeMb = 0;                  ///< less for root, who may take what is kept for him
    int freeMb = kReserveMb + 5;          ///< at the beginning
    int reserveMb = kReserveMb;
    int stepSeconds = 2;                 ///< more on a busy disk
    int recordsFrom = 0, recordsMb = 1;  ///< since this second, so much each second

    void runSecond() {
        ++now;
        if ((reportedMb > reserveMb || now < clearedUntil) && freeMb > 0) {
            const int megabytes = now > recordsFrom ? std::min(recordsMb, freeMb) : 0;
            freeMb -= megabytes;
            recent.add(std::int64_t{megabytes} << 20, now * 1000);
        } else {
            lastLost = now;
        }
        if (now > othersFrom && now <= othersUntil)
            freeMb -= std::clamp(freeMb - leastFreeMb, 0, othersMb);
        if (now == keepsUntil) freeMb += std::exchange(keptMb, 0);
        if (now % reportsEvery == 0) reportedMb = now <= wrongUntil ? 0 : std::max(freeMb, 0);
        const bool isLow = reportedMb - reserveMb <= leastRoomMb(recentMb(), tellsAtOnce);
        if (now >= nextCleanUp || (isLow && now >= woken + 3)) cleanUp();
    }

    std::int64_t recentMb() const { return recent.sum(now * 1000) >> 20; }

    /// As ArchiveMaintenance does it.
    void cleanUp() {
        woken = now;
        nextCleanUp = now + 60;
        ArchiveSettings settings;
        settings.ensureDefault();
        settings.setMinFreeMb(reserveMb);
        settings.setMaxAge(1);
        settings.setMaxAgeUnitHours(1);
        const CleanupPlan plan = planForRoom(
            settings, {reportedMb, recentMb(), false, clearedMb, lastClearedMb, tellsAtOnce},
            2 * kEarliest);
        if (!plan.isDue()) {
            clearedMb = lastClearedMb = 0;
            steps = {};
            return;
        }
        const std::int64_t mostMb = steps.next(reportedMb, recentMb(), now * 1000);
        if (mostMb == 0 || kept == 0 || plan.leastBytes >> 20 > kept * kFileMb) return;
        const bool isFree = now >= keepsUntil;
        const bool isSure = isFree && (isBelieved || (reportsEvery == 1 && now > wrongUntil));
        const std::int64_t megabytes =
            isSure ? plan.bytes >> 20 : std::min(plan.bytes >> 20, mostMb);
        const int files = std::min(kept, static_cast<int>(megabytes / kFileMb) + 1);
        (isFree ? freeMb : keptMb) += files * kFileMb;
        kept -= files;
        lastClearedMb = files * kFileMb;
        clearedMb += lastClearedMb;
        tellsAtOnce = isSure;
        if (isSure && lastClearedMb >= plan.bytes >> 20) clearedUntil = now + 60;
        steps.noteDeleted(reportedMb, isSure ? 0 : lastClearedMb << 20, now * 1000);
        nextCleanUp = woken = now + stepSeconds;
    }

    CleanupSteps steps = {};
    RecentBytes recent = {};
    bool tellsAtOnce = false;
    std::int64_t clearedMb = 0, lastClearedMb = 0;
    int reportedMb = freeMb, keptMb = 0, nextCleanUp = 0, woken = 0;
    int now = 0, clearedUntil = 0, kept = kFiles, lastLost = 0;
};

TEST(CleanupSteps, MakeRoomForAllThatIsRecordedAndDeleteLittleInVain) {
    constexpr int kSeconds = 1200;
    const struct {
        const char* what;
        FullDisk disk;
        int leastKept, mostLost;  ///< old files; the last second of which nothing was recorded
    } cases[] = {
        {"an ordinary disk", {}, 1000, 0},
        {"a server", {.isBelieved = false}, 1000, 0},
        {"tells every five minutes", {.isBelieved = false, .reportsEvery = 300}, 900, 0},
        {"a snapshot that goes", {.keepsUntil = 600}, 1200, 660},
        {"a recycle bin", {.isBelieved = false, .keepsUntil = kSeconds}, 1400, kSeconds},
        {"says 0 at first", {.isBelieved = false, .wrongUntil = 9, .freeMb = 5000}, 1490, 10},
        {"root takes a gigabyte",
         {.othersMb = 30, .othersUntil = 33, .leastFreeMb = -2000, .freeMb = 20, .reserveMb = 0},
         700,
         5},
        {"others write fast, and no space is reserved",
         {.othersMb = 50, .othersUntil = 40, .freeMb = 20, .reserveMb = 0},
         380,
         5},
        {"a download", {.othersMb = 4, .othersUntil = 300}, 600, 5},
        {"a fast download to a busy disk, while little is recorded",
         {.reportsEvery = 3,
          .othersMb = 8,
          .othersUntil = 300,
          .freeMb = kReserveMb + 45,
          .stepSeconds = 5,
          .recordsMb = 0},
         650,
         0},
        {"a download to a server",
         {.isBelieved = false, .othersMb = 4, .othersFrom = 300, .othersUntil = 600},
         600,
         0},
        {"films are copied",
         {.othersMb = 30, .othersUntil = 33, .freeMb = 640, .reserveMb = 600},
         700,
         0},
        {"films are copied fast, while little is recorded",
         {.othersMb = 80,
          .othersFrom = 60,
          .othersUntil = 90,
          .freeMb = 1100,
          .reserveMb = 1000,
          .recordsMb = 0},
         600,
         0},
        {"cameras burst on a server",
         {.isBelieved = false, .freeMb = kReserveMb + 15, .recordsFrom = 900, .recordsMb = 4},
         850,
         0},
        {"the reserve cannot be reached", {.reserveMb = 5000}, kFiles, kSeconds},
    };
    for (const auto& each : cases) {
        FullDisk disk = each.disk;
        while (disk.now < kSeconds) disk.runSecond();
        EXPECT_GE(disk.kept, each.leastKept) << each.what;
        EXPECT_LE(disk.lastLost, each.mostLost) << each.what;
    }
}

}  // namespace
}  // namespace vardex

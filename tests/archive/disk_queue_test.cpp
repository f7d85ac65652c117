#include "archive/disk_queue.h"

#include <gtest/gtest.h>

#include <future>

#include "runtime/memory.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

TEST(DiskQueue, LosesNothingWhileItIsAwayAndHoldsUpNobody) {
    constexpr int kPieces = 100;
    std::promise<void> answer;
    std::vector<int> written;
    std::atomic<int> attempts{0}, count{0};
    {
        DiskQueue disk;
        const auto write = [&](int piece) {
            const auto work = [&, piece] {
                written.push_back(piece);
                ++count;
                return true;
            };
            return disk.run(work, 1000);
        };
        EXPECT_TRUE(write(1));
        const auto hang = [&] {
            answer.get_future().wait();
            return true;
        };
        const std::int64_t begin = tickMs();
        disk.run(hang, 0);
        disk.run([&] { return ++attempts > 1; }, 0);  // it is refused once
        for (int piece = 2; piece <= kPieces; ++piece) EXPECT_TRUE(write(piece));
        EXPECT_LT(tickMs() - begin, 400 * kSlowness);
    }
    answer.set_value();
    ASSERT_TRUE(waitUntil([&] { return count == kPieces; })) << "also without its destination";
    EXPECT_EQ(attempts, 2);
    EXPECT_TRUE(std::ranges::is_sorted(written));
}

TEST(DiskQueue, ASlowOneHoldsUpThoseWhoBringMoreInsteadOfRefusing) {
    constexpr int kPiece = 1000;
    constexpr Milliseconds kAway(50 * kSlowness);
    const std::int64_t memory = memoryBytes();
    const int littleMemory = static_cast<int>(memory / (2 * kAway.count() * kPiece));
    const DiskLimits cases[] = {
        {.hangs = kAway, .late = kAway},
        {.hangs = kAway, .memoryPart = littleMemory, .ownPart = littleMemory},
    };
    for (const DiskLimits& limits : cases) {
        SCOPED_TRACE(limits.memoryPart);
        const DiskQueue disk(limits);
        std::atomic<int> brought{0}, written{0}, longest{0};
        const auto write = [&] {
            pause({}, Milliseconds(5));
            longest = std::max<int>(longest, brought - written - 1);
            return ++written > 0;  // last: then the test may go on
        };
        const std::int64_t end = tickMs() + 6 * kAway.count();
        bool isTaken = true;
        while (isTaken && tickMs() < end) {
            pause({}, Milliseconds(1));
            disk.keepPace({});
            ++brought;
            isTaken = disk.run(write, kPiece);
        }
        EXPECT_TRUE(isTaken) << brought;
        EXPECT_GT(longest, 3) << "a short delay holds up nobody";
        EXPECT_LT(longest, 2 * kAway.count()) << "one for each millisecond at most";
        EXPECT_TRUE(waitUntil([&] { return written == brought - !isTaken; }));
    }
}

TEST(DiskQueue, ABusyOneHoldsUpNobodyForAWhile) {
    const DiskQueue disk({.hangs = Milliseconds(50 * kSlowness)});
    std::atomic<int> written{0};
    const auto write = [&] { return pause({}, Milliseconds(20 * kSlowness)), ++written > 0; };
    for (int piece = 0; piece < 20; ++piece) disk.run(write, 1000);
    EXPECT_TRUE(waitUntil([&] { return written == 4; }));
    for (int call = 0; call < 10; ++call) disk.keepPace({});
    EXPECT_LT(written, 10) << "each call has waited for a piece";
    EXPECT_TRUE(waitUntil([&] { return written == 20; }));
}

TEST(DiskQueue, NobodyWaitsForOneThatHangs) {
    const DiskQueue disk(
        {.hangs = Milliseconds(50 * kSlowness), .away = Milliseconds(50 * kSlowness)});
    std::promise<void> answer;
    disk.run([&] { return answer.get_future().wait(), true; }, 0);
    const std::int64_t end = tickMs() + 50 * kSlowness;
    EXPECT_TRUE(waitUntil([&] { return tickMs() > end; }));
    const std::int64_t begin = tickMs();
    disk.keepPace({});
    EXPECT_LT(tickMs() - begin, 40 * kSlowness);
    EXPECT_TRUE(disk.isAway(u"/"_s)) << "though the system still knows the free space";
    answer.set_value();
    disk.finish();
}

/// A bad radio link may hang again before the disk has taken much.
TEST(DiskQueue, ASecondSilenceCostsNoPicture) {
    constexpr Milliseconds kLimit(20 * kSlowness);
    const DiskQueue disk({.hangs = kLimit, .late = kLimit});
    std::promise<void> answers[2];
    for (std::promise<void>& answer : answers) {
        disk.run([&] { return answer.get_future().wait(), true; }, 1000);
    }
    pause({}, 5 * kLimit);
    answers[0].set_value();
    pause({}, 2 * kLimit);
    for (int picture = 0; picture < 3; ++picture) {
        EXPECT_TRUE(disk.takesPicture()) << picture;
        disk.run([] { return true; }, 1000);
    }
    answers[1].set_value();
    EXPECT_TRUE(waitUntil([&] { return !disk.isBusy(); }));
}

TEST(DiskQueue, OneThatPausesTakesALittleWhateverWaitsForOthers) {
    constexpr int kPiece = 1000;
    const std::int64_t memory = memoryBytes();
    const auto part = [&](int pieces) { return static_cast<int>(memory / (pieces * kPiece)); };
    const DiskLimits limits{.memoryPart = part(100), .ownPart = part(20)};
    const DiskQueue away(limits), pausing(limits);
    std::promise<void> answer;
    const std::shared_future<void> answered = answer.get_future().share();
    const auto hang = [=] { return answered.wait(), true; };
    while (away.run(hang, kPiece)) {
    }
    int taken = 0;
    while (pausing.takesPicture() && pausing.run(hang, kPiece)) ++taken;
    EXPECT_GE(taken, 10);
    EXPECT_LE(taken, 20);
    answer.set_value();
    EXPECT_TRUE(waitUntil([&] { return !away.isBusy() && !pausing.isBusy(); }));
}

TEST(DiskQueue, WritesOnlyTheNewestOfWhatWaitsForTheSameFile) {
    const DiskQueue disk;
    std::promise<void> answer;
    std::vector<int> written;
    disk.run([&] { return answer.get_future().wait(), true; }, 0);
    for (int picture = 1; picture <= 9; ++picture) {
        const String path = picture == 5 ? u"other"_s : u"newest"_s;
        disk.giveUp(path);
        disk.run([&, picture] { return written.push_back(picture), true; }, 1000, path);
    }
    answer.set_value();
    EXPECT_TRUE(waitUntil([&] { return !disk.isBusy(); }));
    EXPECT_EQ(written, (std::vector{5, 9}));
}

}  // namespace
}  // namespace vardex

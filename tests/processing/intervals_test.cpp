#include "processing/intervals.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

using Ids = std::vector<std::uint32_t>;

/// Feeds a frame at each due point and tells who is due then.
struct Feed {
    Intervals intervals;
    std::int64_t tick = 0;

    Ids next() {
        tick += intervals.next(tick);
        return intervals.dueIds();
    }
};

TEST(Intervals, ServesEachDestinationByItsOwnInterval) {
    // Also where 32 bits of milliseconds end.
    for (const std::int64_t start : {std::int64_t{0}, (std::int64_t{1} << 32) - 1500}) {
        Feed feed{.intervals = {}, .tick = start + 50};
        feed.intervals.build({{1, 1000}, {2, 3000}, {3, 0}}, start);
        EXPECT_EQ(feed.next(), Ids({1}));
        EXPECT_EQ(feed.tick, start + 1000);
        EXPECT_EQ(feed.next(), Ids({1}));
        EXPECT_EQ(feed.next(), Ids({1, 2}));
        EXPECT_EQ(feed.tick, start + 3000);
    }
}

TEST(Intervals, ALateFrameCountsOnceAndKeepsTheGrid) {
    Intervals intervals;
    intervals.build({{1, 1000}}, 0);
    EXPECT_EQ(intervals.next(3400), 0);
    EXPECT_EQ(intervals.dueIds(), Ids({1}));
    EXPECT_EQ(intervals.next(3400), 600);
}

TEST(Intervals, NewSettingsLeaveTheOthersInStep) {
    Intervals intervals;
    intervals.build({{1, 1000}, {2, 700}}, 0);
    intervals.next(2000);
    intervals.build({{1, 1000}, {3, 900}}, 2500);
    EXPECT_EQ(intervals.next(2500), 500);
    EXPECT_EQ(intervals.dueIds(), Ids({1}));
    EXPECT_EQ(intervals.next(3000), 400);
    EXPECT_EQ(intervals.dueIds(), Ids({3}));
}

}  // namespace
}  // namespace vardex

#include "capture/usual_times.h"

#include <gtest/gtest.h>

#include "frame/picture_interval.h"

namespace vardex {
namespace {

/// A camera that gives a picture each noon, and a destination that wants one each day.
TEST(UsualTimes, StayWhateverHappensInBetween) {
    constexpr std::int64_t kMinute = 60'000, kHour = 60 * kMinute;
    enum Event { Comes, Fails, SwitchedOn, Hourly };
    const struct {
        std::int64_t at;
        Event event;
        std::int64_t next;
        bool isSent = false;
        std::int64_t late = 0, took = 0;
    } steps[] = {
        {12 * kHour, Comes, 36 * kHour, true},
        {20 * kHour, Comes, 36 * kHour},  // somebody looks
        {36 * kHour - 1, Comes, 36 * kHour, true},
        {36 * kHour, Fails, 36 * kHour + 10'000},
        {36 * kHour + 10'000, Fails, 36 * kHour + 30'000},
        {37 * kHour, Comes, 60 * kHour, false, kHour},
        {59 * kHour, Fails, 59 * kHour + 10'000},
        {60 * kHour - 5000, Fails, 60 * kHour},
        {60 * kHour, Comes, 84 * kHour, true},
        {70 * kHour, SwitchedOn, 84 * kHour},
        {84 * kHour, Comes, 108 * kHour, true},
        {110 * kHour, SwitchedOn, 134 * kHour, true},
        {111 * kHour, Hourly, 112 * kHour},
        {112 * kHour - 5000, Comes, 113 * kHour, false, 20'000,
         25'000},  // a look, and a slow answer
    };
    UsualTimes times;
    times.setInterval(Milliseconds(24 * kHour));
    PictureInterval daily;
    daily.setLength(24 * kHour);
    std::int64_t last = 0;
    for (const auto& step : steps) {
        SCOPED_TRACE(step.at / kHour);
        if (step.event == SwitchedOn) times.resume(step.at);
        if (step.event == Hourly) times.setInterval(Milliseconds(kHour));
        times.ask(step.at);
        if (step.event == Fails) {
            times.fail();
            EXPECT_EQ(step.at + times.pauseAfterFailure(step.at).count(), step.next);
            continue;
        }
        VideoFrame frame;
        frame.tickCount = step.at + step.took;
        times.take(frame);
        EXPECT_EQ(times.next(), step.next);
        EXPECT_EQ(frame.lateMs, step.late);
        EXPECT_EQ(daily.take(frame.usualTick(), frame.usualTick() - last, frame.betweenMs),
                  step.isSent);
        if (frame.betweenMs == 0) last = frame.usualTick();
    }
}

/// A camera on weak Wi-Fi is often away for some seconds, and a slow one has no gaps at all.
TEST(UsualTimes, OnlyACameraThatWasAwayForOverAMinuteHasAGap) {
    const struct {
        const char* name;
        std::vector<std::int64_t> failures;  ///< seconds
        std::int64_t asked, comes;
        bool isAfterGap;
    } cases[] = {
        {"slow", {}, 0, 90, false},
        {"weak Wi-Fi", {0, 10, 30}, 58, 59, false},
        {"no router", {0, 10, 30}, 70, 71, true},
    };
    for (const auto& [name, failures, asked, comes, isAfterGap] : cases) {
        UsualTimes times;
        times.setInterval(Milliseconds(250));
        for (const std::int64_t second : failures) times.ask(second * 1000), times.fail();
        times.ask(asked * 1000);
        VideoFrame frame;
        frame.tickCount = comes * 1000;
        times.take(frame);
        EXPECT_EQ(frame.isAfterGap, isAfterGap) << name;
        frame.tickCount += 250;
        times.take(frame);
        EXPECT_FALSE(frame.isAfterGap) << name;
    }
}

TEST(UsualTimes, ADestinationThatIsAddedInBetweenGetsTheNextUsualPicture) {
    constexpr std::int64_t kHour = 3'600'000;
    PictureInterval daily;
    daily.setLength(24 * kHour);
    EXPECT_TRUE(daily.take(20 * kHour, 8 * kHour, 8 * kHour));
    EXPECT_FALSE(daily.take(21 * kHour, 9 * kHour, 9 * kHour));
    EXPECT_TRUE(daily.take(36 * kHour, 24 * kHour));

    PictureInterval hourly;
    hourly.setLength(kHour);
    EXPECT_TRUE(hourly.take(20 * kHour, 8 * kHour, 8 * kHour));
    EXPECT_FALSE(hourly.take(20 * kHour + 60'000, 8 * kHour, 8 * kHour)) << "at most one an hour";
}

}  // namespace
}  // namespace vardex

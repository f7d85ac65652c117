#include "ui/sourcedialogs/zone_values.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(ZoneValues, TheHoldSliderGoesInSecondsAndThenInMinutes) {
    const struct {
        int seconds, position, shown;
    } cases[] = {{1, 0, 1},      {60, 59, 60},   {61, 59, 60},  {90, 59, 60},
                 {120, 60, 120}, {150, 60, 120}, {900, 73, 900}};
    for (const auto& [seconds, position, shown] : cases) {
        EXPECT_EQ(holdPosition(seconds), position) << seconds;
        EXPECT_EQ(holdSeconds(position), shown) << seconds;
    }
}

TEST(ZoneValues, AnAbsenceIsTheLongestChoiceThatIsNotLonger) {
    const struct {
        int seconds, shown;
    } cases[] = {{-1, 10}, {0, 10}, {1, 1}, {45, 30}, {86400, 86400}, {999999, 86400}};
    for (const auto& [seconds, shown] : cases)
        EXPECT_EQ(absenceSeconds(absenceChoice(seconds)), shown) << seconds;
    EXPECT_EQ(absenceSeconds(-1), 10);
}

TEST(ZoneValues, TheLevelFallsALittleOnlyOnceASecond) {
    MotionLevel bar;
    const struct {
        int level, nowMs, shown;
    } steps[] = {{50, 5000, 50}, {45, 5100, 50}, {52, 5200, 52}, {41, 5300, 41},
                 {35, 5400, 41}, {35, 6001, 35}, {30, 6500, 35}};
    for (const auto& [level, nowMs, shown] : steps) EXPECT_EQ(bar.step(level, nowMs), shown);
}

}  // namespace
}  // namespace vardex

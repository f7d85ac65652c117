#include "texts/intervals.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Interval, IsReadInTheLargestUnitThatLeavesItWhole) {
    const std::pair<std::uint32_t, const char*> cases[] = {
        {0, "Every picture"}, {30, "Every picture"}, {40, "40 ms"},      {1500, "1500 ms"},
        {5000, "5 s"},        {90'000, "90 s"},      {120'000, "2 min"}, {5'400'000, "90 min"},
        {3'600'000, "1 h"},   {86'400'000, "24 h"},
    };
    for (const auto& [milliseconds, text] : cases) {
        const Interval interval = Interval::of(milliseconds);
        EXPECT_EQ(interval.text().toStdString(), text);
        EXPECT_EQ(interval.milliseconds(), std::max(milliseconds, 10U));
    }
    EXPECT_EQ((Interval{2'000'000'000, 3}.milliseconds()), 2'147'483'647U) << "what settings hold";
}

}  // namespace
}  // namespace vardex

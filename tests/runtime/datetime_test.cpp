#include "runtime/datetime.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(DateTime, TextsReadBackAsTheyWereWritten) {
    const DateTime time = DateTime::fromCalendar({2024, 5, 7, 13, 45, 10, 0});
    EXPECT_EQ(time.format(), u"2024-05-07 13:45:10"_s);
    EXPECT_EQ(DateTime::parse(time.format()), time);
    EXPECT_EQ(DateTime::parse(u"2024-05-07"_s).calendar(), (Calendar{2024, 5, 7}));
    EXPECT_EQ(DateTime().format(), u""_s);
}

TEST(DateTime, ImpossibleTextsAreNoTime) {
    for (const String& text : {u""_s, u"2023-02-29"_s, u"2024-13-01 00:00:00"_s,
                               u"2024-05-07 24:00:00"_s, u"2024-05-07 13:45"_s, u"noon"_s})
        EXPECT_FALSE(DateTime::parse(text).isSet()) << text.toStdString();
}

TEST(DateTime, CountsFrom1601) {
    EXPECT_EQ(DateTime::fromCalendar({1970, 1, 1}).ticks(), 116444736000000000);
    EXPECT_EQ(DateTime::fromCalendar({2024, 2, 28}).addSeconds(86400).format(),
              u"2024-02-29 00:00:00"_s);
}

}  // namespace
}  // namespace vardex

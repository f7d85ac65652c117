#include "app/capture_rates.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(CaptureRates, EachChoiceHasItsInterval) {
    const std::uint32_t first[] = {50, 100, 250, 500, 1000, 2000, 5000, 10'000, 30'000, 60'000};
    for (int choice = 0; choice < 10; ++choice)
        EXPECT_EQ(CaptureRates::interval(choice), first[choice]);
    EXPECT_EQ(CaptureRates::interval(26), 2'592'000'000U);
    for (int choice = 0; choice <= 26; ++choice)
        EXPECT_EQ(CaptureRates::choiceFor(CaptureRates::interval(choice)), choice);
    EXPECT_EQ(CaptureRates::interval(27), 50U);
    EXPECT_EQ(CaptureRates::interval(-1), 50U);
    EXPECT_EQ(CaptureRates::choiceFor(51), std::nullopt);
}

TEST(CaptureRates, AModelsRateFallsIntoARange) {
    const std::pair<int, int> cases[] = {{0, 0},        {1, 1},       {20, 4},       {21, 5},
                                         {119, 6},      {120, 7},     {107'999, 16}, {108'000, 17},
                                         {2592000, 17}, {2592001, 23}};
    for (const auto& [rate, choice] : cases)
        EXPECT_EQ(CaptureRates::choiceForModel(rate), choice) << rate;
}

TEST(CaptureRates, WhatASourceHolds) {
    const struct {
        const char16_t *rate, *interval;
        std::optional<int> choice;
    } cases[] = {
        {u"7", u"", 7},    {u"0", u"1000", 0},         {u"", u"100", 1}, {u"", u"", {}},
        {u"150", u"", {}}, {u"4294967295", u"250", 2}, {u"", u"77", {}}, {u"", u"-1702967296", 26},
    };
    for (const auto& [rate, interval, choice] : cases) {
        SourceSettings source;
        source.ensureDefault();
        source.setAttribute(Keys::rate, String::fromUtf16(rate));
        source.setAttribute(Keys::captureInterval, String::fromUtf16(interval));
        EXPECT_EQ(CaptureRates::choiceOf(source), choice) << String::fromUtf16(rate).toStdString();
    }
    SourceSettings source;
    source.ensureDefault();
    source.setCaptureInterval(CaptureRates::intervalOf(SourceKinds::network, 26));
    EXPECT_EQ(source.attribute(Keys::captureInterval), u"-1702967296"_s);
    EXPECT_EQ(source.captureInterval(), 2'592'000'000U);
    EXPECT_EQ(CaptureRates::intervalOf(SourceKinds::device, 26), 30U);
    EXPECT_EQ(CaptureRates::intervalOf(SourceKinds::file, 26), 100U);
}

}  // namespace
}  // namespace vardex

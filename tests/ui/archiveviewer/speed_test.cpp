#include <gtest/gtest.h>

#include "texts/language.h"
#include "ui/archiveviewer/photo_speed.h"
#include "ui/archiveviewer/video_speed.h"

namespace vardex {
namespace {

TEST(PhotoSpeed, FollowsTheSlider) {
    const struct {
        int position;
        bool isBackward;
        int periodMs, passedOver;
        String text;
    } cases[] = {
        {0, true, 10, 128, u"-100/s x128"_s}, {3, true, 10, 4, u"-100/s x4"_s},
        {4, true, 10, 0, u"-100/s"_s},        {5, true, 100, 0, u"-10/s"_s},
        {8, true, 400, 0, u"-2/s"_s},         {9, false, 1000, 0, u"1/s"_s},
        {10, false, 400, 0, u"2/s"_s},        {11, false, 300, 0, u"3/s"_s},
        {12, false, 200, 0, u"5/s"_s},        {14, false, 10, 0, u"100/s"_s},
        {16, false, 10, 16, u"100/s x16"_s},  {17, false, 10, 64, u"100/s x64"_s},
    };
    for (const auto& [position, isBackward, periodMs, passedOver, text] : cases) {
        const PhotoSpeed speed = PhotoSpeed::at(position);
        EXPECT_EQ(speed.isBackward, isBackward) << position;
        EXPECT_EQ(speed.period.count(), periodMs) << position;
        EXPECT_EQ(speed.passedOver, passedOver) << position;
        EXPECT_EQ(speed.text(), text);
    }
}

TEST(VideoSpeed, FollowsTheSlider) {
    const struct {
        int position;
        double rate;
        String english, russian;
    } cases[] = {
        {0, 1.0 / 128, u"128 times slower"_s, u"медленнее в 128 раз"_s},
        {5, 0.25, u"4 times slower"_s, u"медленнее в 4 раза"_s},
        {7, 1, u"normal"_s, u"обычная"_s},
        {8, 2, u"2 times faster"_s, u"быстрее в 2 раза"_s},
        {11, 16, u"16 times faster"_s, u"быстрее в 16 раз"_s},
        {14, 128, u"128 times faster"_s, u"быстрее в 128 раз"_s},
    };
    for (const auto& [position, rate, english, russian] : cases) {
        EXPECT_EQ(VideoSpeed::rateAt(position), rate);
        EXPECT_EQ(VideoSpeed::textAt(position), english);
        UiText::loadLanguage(Languages::russian);
        EXPECT_EQ(VideoSpeed::textAt(position), russian);
        UiText::loadLanguage(Languages::english);
    }
}

}  // namespace
}  // namespace vardex

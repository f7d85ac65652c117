#include "texts/amounts.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Amounts, SizesInTheLargestUnitThatIsMoreThanHalfFull) {
    UiText::loadLanguage(Languages::english);
    for (const auto& [bytes, text] : std::map<std::uint64_t, const char*>{{0, "0 bytes"},
                                                                          {512, "512 bytes"},
                                                                          {513, "0.5 KB"},
                                                                          {1536, "1.5 KB"},
                                                                          {600 * 1024, "0.59 MB"},
                                                                          {10 << 20, "10 MB"},
                                                                          {5ull << 30, "5 GB"}}) {
        EXPECT_EQ(sizeText(bytes), text);
    }
    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(sizeText(1536), "1,5 КБ");
}

TEST(Amounts, DurationsLeaveOutWhatIsZero) {
    UiText::loadLanguage(Languages::english);
    EXPECT_EQ(durationText(0), "0 seconds");
    EXPECT_EQ(durationText(3725), "1 hour 2 minutes 5 seconds");
    EXPECT_EQ(durationText(31'536'000), "1 year 0 seconds");
    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(durationText(2 * 86'400 + 21 * 60 + 12), "2 дня 21 минута 12 секунд");
}

}  // namespace
}  // namespace vardex

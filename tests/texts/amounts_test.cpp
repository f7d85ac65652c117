#include "texts/amounts.h"

#include <gtest/gtest.h>

#include <QScopeGuard>
#include <ctime>

namespace vardex {
namespace {

TEST(Amounts, SizesInTheLargestUnitThatIsMoreThanHalfFull) {
    for (const auto& [bytes, text] : std::map<std::uint64_t, String>{{0, u"0 bytes"_s},
                                                                     {512, u"512 bytes"_s},
                                                                     {513, u"0.5 KB"_s},
                                                                     {1536, u"1.5 KB"_s},
                                                                     {600 * 1024, u"0.59 MB"_s},
                                                                     {10 << 20, u"10 MB"_s},
                                                                     {5ull << 30, u"5 GB"_s}}) {
        EXPECT_EQ(sizeText(bytes), text);
    }
    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(sizeText(1536), u"1,5 КБ"_s);
}

TEST(Amounts, DurationsLeaveOutWhatIsZero) {
    EXPECT_EQ(durationText(0), u"0 seconds"_s);
    EXPECT_EQ(durationText(3725), u"1 hour 2 minutes 5 seconds"_s);
    EXPECT_EQ(durationText(31'536'000), u"1 year 0 seconds"_s);
    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(durationText(2 * 86'400 + 21 * 60 + 12), u"2 дня 21 минута 12 секунд"_s);
}

TEST(Amounts, AMomentReadsAsPeopleSayIt) {
    const DateTime time = DateTime::parse(u"2026-12-18 14:05:59"_s);
    EXPECT_EQ(momentText(time), u"18 December 2026, 14:05"_s);
    constexpr std::int64_t kDay = 24 * 3600;
    for (const auto& [before, text] :
         std::map<std::int64_t, String>{{kDay - 1, u"14:05"_s},
                                        {kDay, u"Fri 14:05"_s},
                                        {7 * kDay - 1, u"Fri 14:05"_s},
                                        {7 * kDay, u"18 December 2026, 14:05"_s}})
        EXPECT_EQ(untilText(time, time.addSeconds(-before)), text);
    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(momentText(time), u"18 декабря 2026, 14:05"_s);

    EXPECT_EQ(sinceText(time, time.addSeconds(11 * 3600)), u"14:05:59"_s);
    EXPECT_EQ(sinceText(time, time.addSeconds(24 * 3600)), u"18 дек. 2026, 14:05:59"_s);
    EXPECT_EQ(weekdayText(time), u"пт, 18 дек. 2026"_s);
    EXPECT_EQ(exactMomentText({}), String()) << "no time";
}

TEST(Amounts, ADayWithoutMidnightHasItsDate) {
    const auto usual = qScopeGuard([zone = qgetenv("TZ")] {
        zone.isNull() ? qunsetenv("TZ") : qputenv("TZ", zone);
        tzset();
    });
    qputenv("TZ", "EET-2EEST,M4.5.5/0,M10.5.4/24");  // Egypt
    tzset();
    EXPECT_EQ(weekdayText(DateTime::parse(u"2026-04-24"_s)), u"Fri, 24 Apr 2026"_s);
}

}  // namespace
}  // namespace vardex

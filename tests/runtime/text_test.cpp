#include "runtime/text.h"

#include <gtest/gtest.h>

#include "runtime/lists.h"
#include "runtime/text_filters.h"

namespace vardex {
namespace {

TEST(Text, ReadsNumbersAsFarAsTheyGo) {
    struct Case {
        const char* text;
        std::int32_t number;
        std::uint32_t unsignedNumber;
    };
    const Case cases[] = {
        {"12 s", 12, 12},
        {"  -7", -7, 4294967289U},
        {"-1", -1, 4294967295U},
        {"", 5, 5},
        {"x1", 5, 5},
        {"4294967296", 2147483647, 4294967295U},
        {"-1702967296", -1702967296, 2592000000U},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(toInt(String::fromUtf8(c.text), 5), c.number) << c.text;
        EXPECT_EQ(toUnsigned(String::fromUtf8(c.text), 5), c.unsignedNumber) << c.text;
    }
}

TEST(Text, FlagsHaveTwoForms) {
    for (const char* off : {"", "0", "no", "F", "f", "FALSE", "false"})
        EXPECT_FALSE(toBool(off)) << off;
    for (const char* on : {"T", "t", "TRUE", "true", "1", "yes"}) EXPECT_TRUE(toBool(on)) << on;
}

TEST(Text, SplitsListsAsTheyAreStored) {
    const StringList three{"a", "", " b "};
    EXPECT_EQ(splitString("a;; b ", ";"), three);
    EXPECT_EQ(splitString("a;; b ;", ";", {.trim = true, .skipEmpty = true}),
              (StringList{"a", "b"}));
    EXPECT_EQ(splitString("", ";"), StringList{""});

    EXPECT_TRUE(parseIdText("").empty());
    EXPECT_EQ(parseIdText("3,,x,7"), (std::vector<std::uint32_t>{3, 0, 0, 7}));
    EXPECT_EQ(parseRect("-10,5,20,30"), (RectText{-10, 5, 20, 30}));
    EXPECT_EQ(parseRect("1,2,3"), RectText{});
}

TEST(Text, AnEmptyNeedleIsNeverFound) {
    EXPECT_EQ(indexOf("abc", ""), -1);
    EXPECT_EQ(indexOf("abc", "c", 3), -1);
    EXPECT_EQ(replaceAll("a.b.", ".", ".."), "a..b..");
    EXPECT_EQ(textBefore("name (2)", " ("), "name");
    EXPECT_EQ(textAfter("name", " ("), "");
}

TEST(Text, DifferenceTakesTheFirstMatchOnly) {
    EXPECT_EQ(difference({"a", "b", "a", "C"}, {"a", "c"}), (StringList{"b", "a", "C"}));
    EXPECT_EQ(difference({"a", "C"}, {"c"}, Qt::CaseInsensitive), StringList{"a"});
}

TEST(TextFilters, MakeMessagesSafeToSend) { EXPECT_EQ(sanitizeText(" a\r\n\tb  c\x7f "), "a b c"); }

}  // namespace
}  // namespace vardex

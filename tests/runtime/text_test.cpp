#include "runtime/text.h"

#include <gtest/gtest.h>

#include "runtime/lists.h"
#include "runtime/text_filters.h"

namespace vardex {
namespace {

TEST(Text, ReadsNumbersAsFarAsTheyGo) {
    struct Case {
        String text;
        std::int32_t number;
        std::uint32_t unsignedNumber;
    };
    const Case cases[] = {
        {u"12 s"_s, 12, 12},
        {u"  -7"_s, -7, 4294967289U},
        {u"-1"_s, -1, 4294967295U},
        {u""_s, 5, 5},
        {u"x1"_s, 5, 5},
        {u"4294967296"_s, 2147483647, 4294967295U},
        {u"-1702967296"_s, -1702967296, 2592000000U},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(toInt(c.text, 5), c.number) << c.text.toStdString();
        EXPECT_EQ(toUnsigned(c.text, 5), c.unsignedNumber) << c.text.toStdString();
    }
}

TEST(Text, FlagsHaveTwoForms) {
    for (const String& off : {u""_s, u"0"_s, u"no"_s, u"F"_s, u"f"_s, u"FALSE"_s, u"false"_s})
        EXPECT_FALSE(toBool(off)) << off.toStdString();
    for (const String& on : {u"T"_s, u"t"_s, u"TRUE"_s, u"true"_s, u"1"_s, u"yes"_s})
        EXPECT_TRUE(toBool(on)) << on.toStdString();
}

TEST(Text, SplitsListsAsTheyAreStored) {
    const StringList three{u"a"_s, u""_s, u" b "_s};
    EXPECT_EQ(splitString(u"a;; b "_s, u";"_s), three);
    EXPECT_EQ(splitString(u"a;; b ;"_s, u";"_s, {.trim = true, .skipEmpty = true}),
              (StringList{u"a"_s, u"b"_s}));
    EXPECT_EQ(splitString(u""_s, u";"_s), StringList{u""_s});

    EXPECT_TRUE(parseIdText(u""_s).empty());
    EXPECT_EQ(parseIdText(u"3,,x,7"_s), (std::vector<std::uint32_t>{3, 0, 0, 7}));
    EXPECT_EQ(parseRect(u"-10,5,20,30"_s), (RectText{-10, 5, 20, 30}));
    EXPECT_EQ(parseRect(u"1, 2,3,4,"_s), (RectText{1, 2, 3, 4}));
    EXPECT_EQ(parseRect(u"1,2,3"_s), RectText{});
}

TEST(Text, IsCut) {
    EXPECT_EQ(textBefore(u"name (2)"_s, u" ("_s), u"name"_s);
    EXPECT_EQ(textAfter(u"name"_s, u" ("_s), u""_s);
}

TEST(Text, DifferenceTakesTheFirstMatchOnly) {
    EXPECT_EQ(difference({u"a"_s, u"b"_s, u"a"_s, u"C"_s}, {u"a"_s, u"c"_s}),
              (StringList{u"b"_s, u"a"_s, u"C"_s}));
    EXPECT_EQ(difference({u"a"_s, u"C"_s}, {u"c"_s}, Qt::CaseInsensitive), StringList{u"a"_s});
}

TEST(TextFilters, MakeMessagesSafeToSend) {
    EXPECT_EQ(sanitizeText(u" a\r\n\tb  c\x7f "_s), u"a b c"_s);
}

}  // namespace
}  // namespace vardex

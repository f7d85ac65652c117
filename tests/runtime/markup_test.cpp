#include "runtime/markup.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(TagScanner, FindsElementsAtTheTopLevel) {
    TagScanner scanner(
        u"<items>x</items><item a=\"1 2\" b=3>one<item>inner</item></item><item/><item>two</item>"_s);
    EXPECT_EQ(scanner.scan(u"item"_s), u"one<item>inner</item>"_s);
    EXPECT_EQ(scanner.attributeValue(u"a"_s), u"1 2"_s);
    EXPECT_EQ(scanner.attributeValue(u"b"_s), u"3"_s);
    EXPECT_EQ(scanner.next(), u""_s);
    EXPECT_EQ(scanner.next(), u"two"_s);
    EXPECT_EQ(scanner.next(), u""_s);
}

TEST(TagScanner, FindsNestedElementsWhenAsked) {
    const String reply = u"<html><body><ip>127.0.0.1</ip></body></html>"_s;
    EXPECT_EQ(TagScanner(reply).scan(u"ip"_s), u""_s);
    EXPECT_EQ(TagScanner(reply, TagScanner::Depth::Any).scan(u"ip"_s), u"127.0.0.1"_s);
}

TEST(Markup, EscapedTextsComeBack) {
    for (const String& text : {u"a < b && c > \"d\" 'e'"_s, u"&lt;"_s, u"&amp;lt;"_s})
        EXPECT_EQ(unescapeMarkup(escapeMarkup(text)), text);
    EXPECT_EQ(unescapeMarkup(u"a&nbsp;b"_s), u"a b"_s);
}

}  // namespace
}  // namespace vardex

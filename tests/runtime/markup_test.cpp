#include "runtime/markup.h"

#include <gtest/gtest.h>

#include "runtime/base64.h"

namespace vardex {
namespace {

TEST(TagScanner, FindsElementsAtTheTopLevel) {
    TagScanner scanner(
        "<items>x</items><item a=\"1 2\" b=3>one<item>inner</item></item><item/><item>two</item>");
    EXPECT_EQ(scanner.scan("item"), "one<item>inner</item>");
    EXPECT_EQ(scanner.attributeValue("a"), "1 2");
    EXPECT_EQ(scanner.attributeValue("b"), "3");
    EXPECT_EQ(scanner.next(), "");
    EXPECT_EQ(scanner.next(), "two");
    EXPECT_EQ(scanner.next(), "");
}

TEST(TagScanner, FindsNestedElementsWhenAsked) {
    const String reply = "<html><body><ip>127.0.0.1</ip></body></html>";
    EXPECT_EQ(TagScanner(reply).scan("ip"), "");
    EXPECT_EQ(TagScanner(reply, TagScanner::Depth::Any).scan("ip"), "127.0.0.1");
}

TEST(Markup, EscapedTextsComeBack) {
    for (const char* text : {"a < b && c > \"d\" 'e'", "&lt;", "&amp;lt;"})
        EXPECT_EQ(unescapeMarkup(escapeMarkup(text)), text);
    EXPECT_EQ(unescapeMarkup("a&nbsp;b"), "a b");
}

TEST(Base64Codec, BreaksLinesAndSkipsForeignSymbols) {
    const Base64Codec codec;
    EXPECT_EQ(codec.encode("a"), "YQ");
    EXPECT_EQ(codec.encode("", Base64Codec::Lines::Broken), "\r\n");
    const ByteString bytes(46, 'x'), text = codec.encode(bytes, Base64Codec::Lines::Broken);
    EXPECT_EQ(text.size(), 60 + 2 + 2 + 2);
    EXPECT_EQ(codec.decode(text + "=="), bytes);
}

}  // namespace
}  // namespace vardex

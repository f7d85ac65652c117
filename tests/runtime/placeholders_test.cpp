#include "runtime/placeholders.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Placeholders, OnlyAnUnknownWordStays) {
    const StringMap values{{u"a"_s, u"1"_s}, {u"empty"_s, {}}, {u"nested"_s, u"{a}{{a}}"_s}};
    struct Case {
        const char *text, *single, *doubled;
    };
    const Case cases[] = {
        {"{a}-{a}", "1-1", "{a}-{a}"},
        {"[{empty}]{other}{}", "[]{other}{}", "[{empty}]{other}{}"},
        {"{nested}", "{a}{{a}}", "{nested}"},
        {"{{a}}{{empty}}", "{1}{}", "1"},
        {"{ {a", "{ {a", "{ {a"},
        {"{ {a} }", "{ 1 }", "{ {a} }"},
        {"}{{a}", "}{1", "}{{a}"},
        {"", "", ""},
    };
    for (const Case& c : cases) {
        const String text = String::fromUtf8(c.text);
        EXPECT_EQ(fillPlaceholders(text, values).toStdString(), c.single) << c.text;
        EXPECT_EQ(fillPlaceholders(text, values, Braces::Double).toStdString(), c.doubled)
            << c.text;
    }
}

}  // namespace
}  // namespace vardex

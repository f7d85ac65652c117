#include "runtime/element_text.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Markup, AnElementIsFoundByItsPath) {
    const String answer =
        u"HTTP <?xml version=\"1.0\"?><all><a><code>1</code></a><code> 2 &lt; &amp;</code>"
        "<empty/><b><ba><code>3</code></ba></b><code>4</code><cut>5</all>"_s;
    const std::pair<String, String> cases[] = {
        {u"code"_s, u"1"_s},    {u"all/code"_s, u"2 < &"_s},
        {u"ba/code"_s, u"3"_s}, {u"b/code"_s, {}},
        {u"b"_s, {}},           {u"empty"_s, {}},
        {u"od"_s, {}},          {u"cut"_s, {}},
        {u"none"_s, {}},
    };
    for (const auto& [path, text] : cases)
        EXPECT_EQ(elementText(answer, path), text) << path.toStdString();
    EXPECT_EQ(elementText(u"<a>1"_s, u"a"_s), u""_s) << "broken off";
    EXPECT_EQ(elementText({}, u"a"_s), u""_s);
}

}  // namespace
}  // namespace vardex

#include "app/grid_layout.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(GridLayout, IsReadFromTheSettings) {
    struct Case {
        String text;
        int sources;
        GridLayout layout;
    };
    for (const Case& c : {Case{u""_s, 5, {3, 2}}, Case{u""_s, 1, {1, 1}}, Case{u""_s, 0, {1, 1}},
                          Case{u"3x2"_s, 40, {3, 2}}, Case{u"x"_s, 4, {1, 1}},
                          Case{u"0x-1"_s, 4, {1, 1}}, Case{u""_s, 16, {4, 4}}})
        EXPECT_EQ(parseGridLayout(c.text, c.sources), c.layout)
            << c.text.toStdString() << " " << c.sources;
}

}  // namespace
}  // namespace vardex

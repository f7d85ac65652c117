#include "app/grid_layout.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(GridLayout, IsReadFromTheSettings) {
    struct Case {
        const char* text;
        int sources;
        GridLayout layout;
    };
    for (const Case& c :
         {Case{"", 5, {3, 2}}, Case{"", 1, {1, 1}}, Case{"", 0, {1, 1}}, Case{"3x2", 40, {3, 2}},
          Case{"x", 4, {1, 1}}, Case{"0x-1", 4, {1, 1}}, Case{"", 16, {4, 4}}})
        EXPECT_EQ(parseGridLayout(c.text, c.sources), c.layout) << c.text << " " << c.sources;
}

}  // namespace
}  // namespace vardex

#include "runtime/text.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace vardex

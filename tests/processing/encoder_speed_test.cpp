#include "processing/encoder_speed.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(EncoderSpeed, SettlesWhereItKeepsUp) {
    // What a picture costs at each level, and how long it is shown.
    struct Case {
        double costMs[3];
        double shownMs;
        int level;
    };
    for (const Case& c : {Case{{77, 65, 26}, 40, 2},      // large and fast
                          Case{{10, 8, 3.5}, 40, 1},      // small and fast
                          Case{{10, 8, 3.5}, 200, 0}}) {  // small and slow
        EncoderSpeed speed(2);
        int changes = 0;
        for (int i = 0; i < 1000; ++i) changes += speed.step(c.costMs[speed.level()], c.shownMs);
        EXPECT_EQ(speed.level(), c.level) << c.shownMs;
        EXPECT_LE(changes, 2) << "no swinging to and fro";
    }
}

}  // namespace
}  // namespace vardex

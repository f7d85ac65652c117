#include "archive/disk_question.h"

#include <gtest/gtest.h>

#include <future>

#include "support/wait_until.h"

namespace vardex {
namespace {

using Answer = DiskQuestion::Answer;
constexpr Milliseconds kNoWait(0), kWait = DiskQuestion::kPatience;

TEST(DiskQuestion, StaysOpenUntilItsAnswerComes) {
    DiskQuestion disk;
    std::promise<bool> promise;
    std::atomic<int> asked{0};
    const auto ask = [&, answer = promise.get_future().share()](const char* path,
                                                                Milliseconds patience) {
        const auto question = [&asked, answer] { return ++asked, answer.get(); };
        return disk.ask(String::fromUtf8(path), question, patience);
    };
    EXPECT_EQ(ask("/a", kNoWait), Answer::Soon);
    const std::int64_t begin = tickMs();
    for (int click = 0; click < 3; ++click) EXPECT_EQ(ask("/a", kWait), Answer::Late);
    EXPECT_LT(tickMs() - begin, 2 * DiskQuestion::kPatience.count()) << "only the first one waits";
    promise.set_value(true);
    EXPECT_TRUE(waitUntil([&] { return ask("/a", kNoWait) == Answer::Yes; }));
    EXPECT_EQ(ask("/a", kNoWait), Answer::Yes) << "a good answer for the next caller, too";
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(ask("/b", kWait), Answer::Yes);
    EXPECT_EQ(asked, 2);
}

}  // namespace
}  // namespace vardex

#include "archive/disk_question.h"

#include <gtest/gtest.h>

#include <future>

#include "support/wait_until.h"

namespace vardex {
namespace {

using Answer = DiskQuestion::Answer;

TEST(DiskQuestion, StaysOpenUntilItsAnswerComes) {
    DiskQuestion disk(kDeadline);
    std::promise<bool> promise;
    std::atomic<int> asked{0};
    const auto ask = [&, answer = promise.get_future().share()](const char* path,
                                                                Milliseconds patience) {
        const auto question = [&asked, answer] { return ++asked, answer.get(); };
        return disk.ask(String::fromUtf8(path), question, patience);
    };
    for (int i = 0; i < 3; ++i) EXPECT_EQ(ask("/a", Milliseconds(1)), Answer::Late);
    promise.set_value(true);
    EXPECT_EQ(ask("/a", kDeadline), Answer::Yes);
    EXPECT_EQ(ask("/a", Milliseconds(0)), Answer::Yes) << "a good answer for the next caller, too";
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(ask("/b", kDeadline), Answer::Yes);
    EXPECT_EQ(asked, 2);
}

}  // namespace
}  // namespace vardex

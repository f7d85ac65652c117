#pragma once

#include <algorithm>
#include <utility>

#include "runtime/datetime.h"

namespace vardex {

/// Decides how long a camera may take for its answer. Most need less than a second, but some sleep,
/// and wake up for each picture. A longer time for all would keep a camera that restarts away for
/// longer, and hold up the others in a rotation.
class CameraPatience {
public:
    /// The time that its last two questions took together beyond 10 s is added twice, whether they
    /// were answered or not.
    Milliseconds limit() const {
        return std::clamp(2 * (last_ + before_) - kUsual, kUsual, kLongest);
    }

    enum class Answer { None, Picture, Stream };
    /// After each question.
    void note(Answer answer, Milliseconds took) {
        // A camera that has streamed is not slow when it fails, but restarts.
        hasStreamed_ = hasStreamed_ || answer == Answer::Stream;
        if (answer != Answer::None || !hasStreamed_) before_ = std::exchange(last_, took);
    }

    /// A new camera may only give its first picture at the second try.
    static constexpr Milliseconds firstPicture() {
        return kUsual + std::chrono::seconds(1) + kLongest;
    }

private:
    static constexpr Milliseconds kUsual{10'000}, kLongest{30'000};

    Milliseconds last_ = kUsual, before_{0};
    bool hasStreamed_ = false;
};

}  // namespace vardex

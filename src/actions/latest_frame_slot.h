#pragma once

#include <mutex>
#include <optional>

#include "actions/action_frame.h"

namespace vardex {

/// Holds the newest frame for a destination that is still busy with an older one. What nobody took
/// in time is replaced, but never by the news that no more frames come: that waits behind the last.
class LatestFrameSlot {
public:
    void put(const ActionFrame& frame) {
        std::optional<ActionFrame> replaced(frame);
        const std::lock_guard guard(mutex_);
        frame_.swap(replaced);
        isEnd_ = false;
    }
    void putEnd() {
        const std::lock_guard guard(mutex_);
        isEnd_ = true;
    }
    /// Nothing when none came since the last time.
    std::optional<ActionFrame> take() {
        const std::lock_guard guard(mutex_);
        return std::exchange(frame_, std::nullopt);
    }
    /// Whether the frame that was taken last is followed by no more; true only once.
    bool takeEnd() {
        const std::lock_guard guard(mutex_);
        return !frame_ && std::exchange(isEnd_, false);
    }

private:
    std::mutex mutex_;
    std::optional<ActionFrame> frame_;
    bool isEnd_ = false;
};

}  // namespace vardex

#pragma once

#include <mutex>
#include <optional>

#include "frame/video_frame.h"

namespace vardex {

/// Holds the newest frame for a destination that is still busy with an older one. What nobody took
/// in time is replaced, but never by the news that no more frames come: that waits behind the last.
class LatestFrameSlot {
public:
    void put(const VideoFrame& frame) {
        std::optional<VideoFrame> replaced(frame);
        const std::lock_guard guard(mutex_);
        if (frame.control == 0) end_.reset();
        (frame.control == 0 ? frame_ : end_).swap(replaced);
    }
    /// Nothing when none came since the last time.
    std::optional<VideoFrame> take() {
        const std::lock_guard guard(mutex_);
        return std::exchange(frame_ ? frame_ : end_, std::nullopt);
    }

private:
    std::mutex mutex_;
    std::optional<VideoFrame> frame_, end_;
};

}  // namespace vardex

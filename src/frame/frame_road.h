#pragma once

#include <cstdint>
#include <vector>

#include "frame/video_frame.h"

/// Where sources, processors and destinations meet without knowing each other.
namespace vardex {

/// What a processor wants of its source next.
struct ProcessorRequest {
    std::uint32_t processorId = 0;
    std::uint32_t periodMs = 0;  ///< until its next frame
    bool settled = false;        ///< false: it looked at the frame and did not fire
};

/// What a source hands its frames to: runs the processors that the frame is addressed to, on the
/// source's thread.
struct FrameProcessors {
    virtual ~FrameProcessors() = default;
    virtual std::vector<ProcessorRequest> deliver(VideoFrame& frame) = 0;
};

/// What a processor hands a frame to when it fires: each addressed destination takes it when it is
/// ready, and only the newest.
struct FrameTargets {
    virtual ~FrameTargets() = default;
    virtual void deliver(const VideoFrame& frame) = 0;
};

}  // namespace vardex

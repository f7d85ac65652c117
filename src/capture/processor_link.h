#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "frame/frame_road.h"

namespace vardex {

/// A source's way to its processors. They hear once when the source stops for a while, and when the
/// link is cut that is the last thing they hear.
class ProcessorLink {
public:
    explicit ProcessorLink(std::shared_ptr<FrameProcessors> processors)
        : processors_(std::move(processors)) {}

    void setTargets(std::vector<std::uint32_t> processorIds);
    /// On the source's thread only.
    std::vector<ProcessorRequest> deliver(VideoFrame& frame);
    /// The news that the source has stopped; nothing when the processors know already.
    void sendControlFrame();
    /// On any thread; does not wait for a delivery that is under way.
    void cut();

private:
    std::mutex mutex_;  ///< never held while processors work
    const std::shared_ptr<FrameProcessors> processors_;
    std::vector<std::uint32_t> processorIds_;
    bool delivering_ = false;
    bool stopped_ = true;  ///< no frame since the last control frame
    bool cut_ = false;
};

}  // namespace vardex

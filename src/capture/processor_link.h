#pragma once

#include <memory>
#include <mutex>

#include "frame/frame_road.h"

namespace vardex {

/// A source's way to its processors. They hear once when the source stops for a while, and when the
/// link is cut that is the last thing they hear.
class ProcessorLink {
public:
    explicit ProcessorLink(std::shared_ptr<FrameProcessors> processors)
        : processors_(std::move(processors)) {}

    void setProcessors(Ids ids);
    /// On the source's thread only.
    std::vector<ProcessorRequest> deliver(const VideoFrame& frame);
    /// Does nothing when the processors know already.
    void sourceStopped();
    /// On any thread; does not wait for a delivery that is under way.
    void cut();

private:
    std::mutex mutex_;  ///< never held while processors work
    const std::shared_ptr<FrameProcessors> processors_;
    Ids ids_;
    bool delivering_ = false;
    bool stopped_ = true;  ///< no frame since they heard that
    bool cut_ = false;
};

}  // namespace vardex

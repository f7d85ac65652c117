#include "capture/processor_link.h"

#include <QScopeGuard>

namespace vardex {

std::vector<ProcessorRequest> ProcessorLink::deliver(VideoFrame& frame) {
    {
        const std::lock_guard guard(mutex_);
        if (cut_ || !processors_) return {};
        delivering_ = true;
        stopped_ = false;
        frame.targetIds = processorIds_;
    }
    std::vector<ProcessorRequest> requests = [&] {
        const auto end = qScopeGuard([this] {  // also when the processors throw
            const std::lock_guard guard(mutex_);
            delivering_ = false;
        });
        return processors_->deliver(frame);
    }();
    const bool cutMeanwhile = [this] {
        const std::lock_guard guard(mutex_);
        return cut_;
    }();
    if (cutMeanwhile) sendControlFrame();
    return requests;
}

void ProcessorLink::setTargets(std::vector<std::uint32_t> processorIds) {
    const std::lock_guard guard(mutex_);
    processorIds_ = std::move(processorIds);
}

void ProcessorLink::sendControlFrame() {
    VideoFrame frame = VideoFrame::controlFrame();
    {
        const std::lock_guard guard(mutex_);
        if (stopped_ || delivering_) return;
        stopped_ = true;
        frame.targetIds = processorIds_;
    }
    processors_->deliver(frame);
}

void ProcessorLink::cut() {
    {
        const std::lock_guard guard(mutex_);
        cut_ = true;
    }
    sendControlFrame();
}

}  // namespace vardex

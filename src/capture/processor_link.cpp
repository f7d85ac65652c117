#include "capture/processor_link.h"

#include <QScopeGuard>

namespace vardex {

std::vector<ProcessorRequest> ProcessorLink::deliver(const VideoFrame& frame) {
    Ids ids;
    {
        const std::lock_guard guard(mutex_);
        if (cut_ || !processors_) return {};
        ids = ids_;
        delivering_ = true;
        stopped_ = false;
    }
    std::vector<ProcessorRequest> requests = [&] {
        const auto end = qScopeGuard([this] {  // also when the processors throw
            const std::lock_guard guard(mutex_);
            delivering_ = false;
        });
        return processors_->deliver(ids, frame);
    }();
    const bool cutMeanwhile = [this] {
        const std::lock_guard guard(mutex_);
        return cut_;
    }();
    if (cutMeanwhile) sourceStopped();
    return requests;
}

void ProcessorLink::setProcessors(Ids ids) {
    const std::lock_guard guard(mutex_);
    ids_ = std::move(ids);
}

void ProcessorLink::sourceStopped() {
    Ids ids;
    {
        const std::lock_guard guard(mutex_);
        if (stopped_ || delivering_) return;
        ids = ids_;
        stopped_ = true;
    }
    processors_->sourceStopped(ids);
}

void ProcessorLink::cut() {
    {
        const std::lock_guard guard(mutex_);
        cut_ = true;
    }
    sourceStopped();
}

}  // namespace vardex

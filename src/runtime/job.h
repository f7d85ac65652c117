#pragma once

#include "runtime/progress.h"
#include "runtime/thread.h"

namespace vardex {

/// One piece of work on a thread of its own, for somebody who waits for it. Nobody knows how long
/// it takes: its percentage runs up to 99 every ten seconds, and is 100 when it has ended.
class Job : public ProgressSource {
public:
    using Work = std::function<void(const StopToken&)>;
    /// Begins at once. The destructor stops the work and waits for it.
    explicit Job(Work work);

    int percent() const override;
    void requestStop() { thread_.requestStop(); }

private:
    const std::int64_t startTick_ = tickMs();
    Thread thread_;
};

}  // namespace vardex

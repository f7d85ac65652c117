#include "runtime/job.h"

namespace vardex {

Job::Job(Work work)
    : thread_(u"job"_s,
              [work = std::move(work)](const Thread& thread) { work(thread.stopToken()); }) {
    thread_.start();
}

int Job::percent() const {
    return thread_.isRunning() ? static_cast<int>((tickMs() - startTick_) / 100 % 100) : 100;
}

}  // namespace vardex

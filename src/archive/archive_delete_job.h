#pragma once

#include <atomic>

#include "runtime/progress.h"
#include "runtime/thread.h"

namespace vardex {

/// Deletes recordings for somebody who waits for it. Begins at once. What is still being written
/// stays.
class ArchiveDeleteJob : public ProgressSource {
public:
    /// Folders of days and minutes with all that is in them, and files in a minute's folder.
    /// Nothing else is ever deleted.
    explicit ArchiveDeleteJob(StringList paths);

    int percent() const override;
    void requestStop() { thread_.requestStop(); }
    /// False when it still runs: its disk may be silent.
    bool waitEnd(Milliseconds limit) { return thread_.waitEnd(limit); }

    struct Result {
        int deleted = 0, beingWritten = 0, failed = 0;
    };
    /// Waits for the end, which comes at once after requestStop().
    const Result& result();

private:
    void run(const StringList& paths);

    Result result_;
    std::atomic<std::int64_t> done_{0}, all_{0};
    Thread thread_;
};

}  // namespace vardex

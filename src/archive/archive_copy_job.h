#pragma once

#include <atomic>

#include "runtime/progress.h"
#include "runtime/thread.h"

namespace vardex {

/// Copies recordings out of the archive for somebody who waits for it. Begins at once. On another
/// disk than the archive's it ends when all is written there, not in memory only.
class ArchiveCopyJob : public ProgressSource {
public:
    /// All files with such an extension below the folders become "prefix000001.jpg" and so on, in
    /// the order in which they were written. The numbers go on behind those that are there.
    ArchiveCopyJob(StringList folders, StringList extensions, const String& prefix);
    /// One file, under that name.
    ArchiveCopyJob(const String& file, const String& target);

    int percent() const override;
    void requestStop() { thread_.requestStop(); }
    /// False when it still runs: its disk may be silent.
    bool waitEnd(Milliseconds limit) { return thread_.waitEnd(limit); }

    struct Result {
        int copied = 0, failed = 0;
        int error = 0;                  ///< the errno of the first that failed; ENODEV: no folder
        std::int64_t missingBytes = 0;  ///< more than 0: too little room, so nothing was copied
        bool mayBePulledOut = false;    ///< all is written on another disk than the archive's
    };
    /// Waits for the end, which comes at once after requestStop().
    const Result& result();

private:
    struct Copy {
        String from, to;
        std::int64_t size = 0;
    };
    void listCopies(StringList folders, const StringList& extensions, const String& prefix);
    void run();

    std::vector<Copy> copies_;
    Result result_;
    std::atomic<std::int64_t> copiedBytes_{0}, allBytes_{0};
    Thread thread_;
};

}  // namespace vardex

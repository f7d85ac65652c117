#pragma once

#include <atomic>
#include <mutex>
#include <optional>

#include "archive/cleanup_plan.h"
#include "archive/clock_watch.h"
#include "runtime/thread.h"

namespace vardex {

class EventQueue;

/// Carries the plan out; `mayGoOn` is asked before each file. Answers how many files it deleted.
/// What is still being written stays, and so does every file that is not a recording.
int cleanUpArchive(const CleanupPlan& plan, const std::function<bool()>& mayGoOn);

/// Keeps the archive within its limits of free space and age, on a thread of its own: once a
/// minute, and as soon as those who write use the space up faster.
class ArchiveMaintenance {
public:
    /// `events` hears what the user should know; `keys` keeps what counts after a restart, too.
    /// Both outlive this object.
    explicit ArchiveMaintenance(EventQueue* events = nullptr, KeyStore* keys = nullptr);
    ~ArchiveMaintenance();

    /// Does nothing while it works; what the system has refused is tried again.
    void start() { thread_.start(); }
    /// False when it still works after the limit.
    bool stop(Milliseconds limit) {
        thread_.requestStop();
        return thread_.waitEnd(limit);
    }

    /// Makes the archive's folder, reserve and limits known to everybody. Call it before the first
    /// recording begins.
    void applySettings(const ArchiveSettings& settings);

    /// Deletes what is older, 0: everything, whatever space is free. Dropped while another request
    /// is being served.
    void requestOnce(std::uint32_t olderThanHours);
    /// From a request to its end.
    bool isBusy() const { return isBusy_; }

private:
    void run();
    void noteDeleted(int files);
    Clock lookAtClock(const ArchiveSettings& settings);
    std::function<bool()> restingAsker(bool endsOnNews);

    EventQueue* const events_;

    // For the thread only.
    ClockWatch clock_;
    std::int64_t deletedFiles_ = 0;       ///< of which the log does not tell yet
    std::optional<std::int64_t> toldAt_;  ///< tick

    std::mutex mutex_;
    ArchiveSettings settings_;
    std::optional<std::uint32_t> requestedHours_;
    std::atomic<bool> isBusy_{false};
    std::atomic<bool> hasNews_{false};  ///< ends a running pass
    Thread thread_;
};

}  // namespace vardex

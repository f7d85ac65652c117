#pragma once

#include "archive/disk_queue.h"
#include "archive/recording_report.h"

namespace vardex {

/// A disk to which one destination saves, and the report on how that goes. For the destination's
/// thread, which does not wait for a disk that hangs.
class ReportedDisk {
public:
    explicit ReportedDisk(const DiskLimits& limits = {}) : disk_(limits) {}

    /// Something that is being saved.
    struct Item : RecordingReport::Item {
        String path;
    };
    /// Returns why it failed. It must own everything that it uses.
    using Work = std::function<std::optional<SavingFailure>()>;
    /// Like DiskQueue::run(), for `bytes` above 0.
    DiskQueue::Outcome save(const Item& item, const Work& work, std::int64_t bytes,
                            const StopToken& stop);

    // For work that goes to the disk in another way:
    const DiskQueue& disk() const { return disk_; }
    void begin(const Item& item) { item_ = item; }
    /// To be called after every attempt; without a failure it has worked.
    void report(const std::optional<SavingFailure>& failure);

    /// Reports a disk that has been away for some seconds. Returns when to call it again;
    /// `nullopt`: not before something new is saved.
    std::optional<Milliseconds> look();
    /// To be called when nothing is saved any more, or when it is saved in a different way.
    void forget();

private:
    DiskQueue disk_;
    std::shared_ptr<RecordingReport> report_ = std::make_shared<RecordingReport>();
    std::optional<Item> item_;  ///< the last one
};

}  // namespace vardex

#pragma once

#include "archive/disk_queue.h"
#include "archive/recording_file.h"
#include "archive/recording_report.h"

namespace vardex {

/// A disk to which one destination saves, or a source that records by itself, and the report on how
/// that goes. For that one's thread, which never waits for the disk.
class ReportedDisk {
public:
    explicit ReportedDisk(const DiskLimits& limits = {}) : disk_(limits) {}

    /// Something that is being saved.
    struct Item : RecordingReport::Item {
        String path;
    };
    /// Returns why it failed. It must own everything that it uses.
    using Work = std::function<std::optional<SavingFailure>()>;
    /// Like DiskQueue::run(), for pictures. If the disk is too slow, it leaves some out.
    void save(const Item& item, const Work& work, std::int64_t bytes);

    const DiskQueue& disk() const { return disk_; }
    /// For a recording, which reports by itself while it is being written.
    RecordingFile::Place begin(const Item& item, RecordingFile::Leaves leaves);
    /// For a recording that fails before it reaches the disk.
    void report(const SavingFailure& failure);

    /// Whether something waits for the disk, which is missing or not responding.
    bool isAway() const;
    /// Reports that. Returns when to call it again; `nullopt`: not before something new is saved.
    std::optional<Milliseconds> look();
    /// To be called when nothing is saved any more, or when it is saved in a different way.
    void forget();

private:
    RecordingFile::Report reportOn(const Item& item) const;

    DiskQueue disk_;
    std::shared_ptr<RecordingReport> report_ = std::make_shared<RecordingReport>();
    std::optional<Item> item_;  ///< the last one
};

}  // namespace vardex

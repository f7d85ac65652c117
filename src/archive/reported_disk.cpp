#include "archive/reported_disk.h"

#include "archive/archive_paths.h"

namespace vardex {

void ReportedDisk::save(const Item& item, const Work& work, std::int64_t bytes) {
    item_ = item;
    if (!disk_.takesPicture()) return report(SavingFailure::tooSlow(item.path));
    const auto save = [work, report = reportOn(item), patience = Patience()]() mutable {
        std::optional<SavingFailure> failure = work();
        const bool isWaiting = failure && patience.lasts(*failure);
        report(failure);
        return !isWaiting;
    };
    if (!disk_.run(save, bytes, item.path)) report(SavingFailure::cannotWait(item.path));
    look();
}

RecordingFile::Place ReportedDisk::begin(const Item& item, RecordingFile::Leaves leaves) {
    item_ = item;
    return {disk_, item.path, leaves, reportOn(item)};
}

/// For the disk's thread.
RecordingFile::Report ReportedDisk::reportOn(const Item& item) const {
    return
        [item, weakReport = std::weak_ptr(report_)](const std::optional<SavingFailure>& failure) {
            // Once the destination saves elsewhere, the state of this disk no longer matters. What
            // is lost does.
            if (const auto report = weakReport.lock())
                report->add(item, failure);
            else if (failure && failure->isLost)
                RecordingReport::addLate(item, *failure);
        };
}

void ReportedDisk::report(const SavingFailure& failure) {
    if (item_) report_->add(*item_, failure);
}

bool ReportedDisk::isAway() const {
    return item_ && disk_.isAway(ArchivePaths::chosenFolder(item_->path, ArchivePaths::root()));
}

std::optional<Milliseconds> ReportedDisk::look() {
    constexpr Milliseconds kLookAgain{300};
    if (!item_ || !disk_.isBusy()) return std::nullopt;
    if (isAway()) report(SavingFailure::noAnswer(item_->path));
    return kLookAgain;
}

void ReportedDisk::forget() {
    report_ = std::make_shared<RecordingReport>();  // deaf to what is still under way
    item_.reset();
}

}  // namespace vardex

#include "destinations/reported_disk.h"

namespace vardex {

DiskQueue::Outcome ReportedDisk::save(const Item& item, const Work& work, std::int64_t bytes,
                                      const StopToken& stop) {
    begin(item);
    disk_.keepPace(stop);
    const auto outcome = disk_.run(
        [item, work, weakReport = std::weak_ptr(report_)] {
            const std::optional<SavingFailure> failure = work();
            // Once the destination saves elsewhere, the state of this disk no longer matters.
            if (const auto report = weakReport.lock()) report->add(item, failure);
            return !failure || failure->reason != SavingFailure::Reason::NotConnected;
        },
        bytes, item.path);
    if (outcome == DiskQueue::Outcome::Refused) {
        SavingFailure failure = SavingFailure::noAnswer(item.path);
        failure.isLost = true;
        report(failure);
    }
    look();
    return outcome;
}

void ReportedDisk::report(const std::optional<SavingFailure>& failure) {
    if (item_) report_->add(*item_, failure);
}

std::optional<Milliseconds> ReportedDisk::look() {
    const std::optional<Milliseconds> left = disk_.untilAway();
    if (!item_ || !left) return std::nullopt;
    if (*left > Milliseconds(0)) return left;
    report(SavingFailure::noAnswer(item_->path));
    return std::nullopt;
}

void ReportedDisk::forget() {
    report_->forget();
    item_.reset();
}

}  // namespace vardex

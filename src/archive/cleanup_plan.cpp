#include "archive/cleanup_plan.h"

#include <algorithm>

namespace vardex {

namespace {

constexpr std::int64_t kMarginMb = 10;

/// No time when the age reaches back behind the calendar.
DateTime hoursBefore(DateTime now, std::uint64_t hours) {
    if (hours > 1'000'000) return {};
    const DateTime time = now.addSeconds(-static_cast<std::int64_t>(hours) * 3600);
    return time > DateTime() ? time : DateTime();
}

}  // namespace

CleanupPlan planCleanup(const ArchiveSettings& settings, const DiskSpace& disk, DateTime now,
                        Clock clock) {
    const std::uint64_t hours = std::uint64_t{settings.maxAge()} * settings.maxAgeUnitHours();
    if (hours == 0) return {};
    const DateTime before = hoursBefore(now, hours);
    if (settings.maxAgeOn() && clock == Clock::Sure) return {CleanupPlan::kEverything, before};
    if (!disk.freeMb) return {};
    const std::int64_t aboveReserve = *disk.freeMb - settings.minFreeMb();
    if (aboveReserve > std::max(kMarginMb, disk.recentlyWrittenMb)) return {};
    const std::int64_t wanted = 2 * std::max(kMarginMb, disk.recentlyWrittenMb);
    return {(wanted - aboveReserve) << 20, before};
}

ChangeCost costOfChange(const ArchiveSettings& running, const ArchiveSettings& wanted,
                        const DiskSpace& disk, DateTime oldest, DateTime now) {
    using Kind = ChangeCost::Kind;
    const bool isSameFolder = running.path() == wanted.path();
    const CleanupPlan today = isSameFolder ? planCleanup(running, disk, now) : CleanupPlan();
    const CleanupPlan plan = planCleanup(wanted, disk, now);
    if (plan.isDue() && oldest.isSet() && oldest < plan.before) {
        if (today.bytes >= plan.bytes && today.before >= plan.before) return {};
        const bool all = plan.bytes == CleanupPlan::kEverything;
        return {all ? Kind::DeletesOlder : Kind::DeletesBytes, plan.before, plan.bytes};
    }
    const auto isFull = [&](const ArchiveSettings& settings) {
        return disk.freeMb && *disk.freeMb <= settings.minFreeMb();
    };
    const bool isStopped = isSameFolder && isFull(running);
    return {isFull(wanted) && !isStopped ? Kind::StopsRecording : Kind::Nothing};
}

CleanupPlan planRequestedCleanup(std::uint32_t olderThanHours, DateTime now) {
    return {CleanupPlan::kEverything, hoursBefore(now, olderThanHours)};
}

}  // namespace vardex

#pragma once

#include <optional>

#include "runtime/datetime.h"
#include "settings/archive_settings.h"

namespace vardex {

/// Seconds since 1970, UTC. An age is reckoned in it: local time jumps twice a year.
using UnixTime = std::int64_t;

/// A recording whose date cannot be right, because it lies before the first version of this program
/// or more than a day ahead of the clock, may be of any age.
enum class UnknownAge { Keep, DeleteFirst };

/// What a clean-up has to do: delete the oldest files written before a time, until so much is
/// freed.
struct CleanupPlan {
    static constexpr std::int64_t kEverything = INT64_MAX;
    std::int64_t bytes = 0;
    UnixTime before = 0;
    UnknownAge unknownAge = UnknownAge::Keep;

    bool isDue() const { return bytes > 0 && before > 0; }
};

struct DiskSpace {
    std::optional<std::int64_t> freeMb;  ///< nothing: the system does not say
    std::int64_t recentlyWrittenMb = 0;  ///< in two minutes
};

/// Doubtful: it was set lately, and no age is to be trusted.
enum class Clock { Sure, Doubtful };

// What the settings ask for now. An age of 0 means that nothing is ever deleted.
/// With the age rule on, and unless the clock is doubtful, everything older goes.
CleanupPlan planByAge(const ArchiveSettings& settings, UnixTime now, Clock clock = Clock::Sure);
/// When space runs short the older things go, oldest first, and soon enough for recording to go on
/// meanwhile.
CleanupPlan planForRoom(const ArchiveSettings& settings, const DiskSpace& disk, UnixTime now);

/// What a change of the settings costs at once, to be asked before it is made.
struct ChangeCost {
    enum class Kind {
        Nothing,
        DeletesOlder,    ///< everything written before a time
        DeletesBytes,    ///< the oldest recordings, so much of them at most
        StopsRecording,  ///< too little is free, and nothing may be deleted
    };
    Kind kind = Kind::Nothing;
    DateTime before = {};
    std::int64_t bytes = 0;
};
/// `disk` and `oldest`, the time of the oldest recording (no time: there is none), are those of the
/// new folder. What the running settings delete anyway costs nothing.
ChangeCost costOfChange(const ArchiveSettings& running, const ArchiveSettings& wanted,
                        const DiskSpace& disk, DateTime oldest, UnixTime now);

/// What the user asks for at once: all that is older, whatever space is free; 0: everything.
CleanupPlan planRequestedCleanup(std::uint32_t olderThanHours, UnixTime now);

}  // namespace vardex

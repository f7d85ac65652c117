#pragma once

#include <optional>

#include "runtime/datetime.h"
#include "settings/archive_settings.h"

namespace vardex {

/// What a clean-up has to do: delete the oldest files written before a time, until so much is
/// freed.
struct CleanupPlan {
    static constexpr std::int64_t kEverything = INT64_MAX;
    std::int64_t bytes = 0;
    DateTime before;

    bool isDue() const { return bytes > 0 && before.isSet(); }
};

struct DiskSpace {
    std::optional<std::int64_t> freeMb;  ///< nothing: the system does not say
    std::int64_t recentlyWrittenMb = 0;  ///< in two minutes
};

/// Doubtful: it was set lately, and no age is to be trusted.
enum class Clock { Sure, Doubtful };

/// What the settings ask for now. An age of 0 means that nothing is ever deleted. Else, with the
/// age rule on, everything older goes; with the rule off, or a doubtful clock, the older things go,
/// oldest first, only when space runs short, and soon enough for recording to go on meanwhile.
CleanupPlan planCleanup(const ArchiveSettings& settings, const DiskSpace& disk, DateTime now,
                        Clock clock = Clock::Sure);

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
                        const DiskSpace& disk, DateTime oldest, DateTime now);

/// What the user asks for at once: all that is older, whatever space is free; 0: everything.
CleanupPlan planRequestedCleanup(std::uint32_t olderThanHours, DateTime now);

}  // namespace vardex

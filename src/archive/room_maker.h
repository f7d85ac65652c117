#pragma once

#include <functional>
#include <optional>

#include "archive/cleanup_plan.h"
#include "archive/cleanup_steps.h"
#include "runtime/thread.h"

namespace vardex {

/// Deletes the oldest recordings of a full disk, so that there is room for new ones.
class RoomMaker {
public:
    /// `every`: how often make() is called.
    explicit RoomMaker(Milliseconds every) : every_(every) {}

    /// The settings have changed: people may have made room, or chosen another disk.
    void beginAnew();
    /// Goes on until there is room, no more may be deleted for now, or `every` has passed. Returns
    /// the number of deleted files. `mayGoOn` is called before each.
    int make(const ArchiveSettings& settings, UnixTime now, Clock clock, const StopToken& stop,
             const std::function<bool()>& mayGoOn);

private:
    void noteRoom();
    bool isWorthIt(const CleanupPlan& plan, const std::function<bool()>& mayGoOn);
    void noteInVain(const CleanupPlan& plan);

    const Milliseconds every_;
    CleanupSteps steps_;
    std::int64_t madeRoomAt_ = tickMs();       ///< for a disk that only seemed to have space
    std::int64_t clearedMb_ = 0;               ///< deleted since space ran short
    std::int64_t lastClearedMb_ = 0;           ///< in the last step
    std::int64_t nextCountAt_ = 0;             ///< a tick
    std::optional<std::int64_t> inVainSince_;  ///< a tick; not set while deleting helps
    std::optional<std::int64_t> inVainToldAt_;
};

}  // namespace vardex

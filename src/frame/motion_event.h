#pragma once

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// What happened in a motion zone on one frame, told to one destination.
struct MotionEvent {
    enum class Kind {
        None,
        Started,     ///< the zone's alarm began
        Continuing,  ///< it is still on
        Ended,
        Absent,  ///< nothing moved for longer than the zone allows; once per quiet period
    };
    Kind kind = Kind::None;
    /// The zone sees motion on every frame and reports each for itself: no end is the last one.
    bool repeats = false;
    String zoneName;
    /// The start of the alarm; for `Absent` the frame's capture time.
    DateTime time = DateTime::now();

    /// Only such events are told to anybody.
    bool isEvent() const { return kind != Kind::None && !zoneName.isEmpty(); }
};

}  // namespace vardex

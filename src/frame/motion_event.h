#pragma once

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// What happened in a motion zone on one frame, told to one destination. At most one of the first
/// four flags is set.
struct MotionEvent {
    bool started = false;     ///< the zone's alarm began
    bool ended = false;       ///< it ended
    bool continuing = false;  ///< it is still on
    bool absent = false;  ///< nothing moved for longer than the zone allows; once per quiet period
    /// The zone sees motion on every frame and reports each for itself: no end is the last one.
    bool repeats = false;
    String zoneName;
    /// The start of the alarm; for `absent` the frame's capture time.
    DateTime time = DateTime::now();

    /// Only such events are told to anybody.
    bool isEvent() const {
        return (started || ended || continuing || absent) && !zoneName.isEmpty();
    }
};

}  // namespace vardex

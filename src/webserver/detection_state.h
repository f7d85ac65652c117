#pragma once

#include <vector>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// What the pages say about motion detection.
struct DetectionState {
    enum class Kind {
        On,         ///< nothing that could detect motion is switched off
        PartlyOff,  ///< some cameras detect motion, others are switched off
        Off,
        Resting,  ///< until the schedule turns it on
        Working,  ///< the cameras work all the time, and can't detect motion besides
    };
    Kind kind = Kind::Off;
    DateTime restsUntil{};
    /// Whether any camera would detect motion if it was turned on now.
    bool canTurnOn = true;

    struct Camera {
        String name;
        DateTime offUntil{};  ///< when the schedule turns it on again; not set if it does not
    };
    std::vector<Camera> detectionOff{};

    bool isOn() const { return kind == Kind::On; }
    bool isAnyOn() const { return isOn() || kind == Kind::PartlyOff; }
    /// Whether a switch would change anything.
    bool canSwitch() const { return isOn() || canTurnOn; }
};

}  // namespace vardex

#pragma once

#include <algorithm>
#include <optional>

#include "runtime/datetime.h"

namespace vardex {

/// Decides how long a camera may take for its answer. Most need less than a second, but some sleep,
/// and wake up for each picture. A longer time for all would keep a camera that restarts away for
/// longer, and hold up the others in a rotation.
class CameraPatience {
public:
    /// `interval`: of its pictures. If they are rare, waiting costs nothing.
    Milliseconds limit(Milliseconds interval) const {
        const Milliseconds longest = slowest_ ? std::clamp(interval, kUsual, kAsleep) : kAsleep;
        return std::max(hasUsedUp_ ? longest : kUsual, 2 * slowest_.value_or(Milliseconds(0)));
    }
    /// After each question: whether a picture has come, and how long that took.
    void note(bool answers, Milliseconds took) {
        if (answers)
            slowest_ = std::max(took, slowest_.value_or(took));
        else
            hasUsedUp_ |= took > kUsual - std::chrono::seconds(1);
    }

    /// A new camera may only give its first picture at the second try.
    static constexpr Milliseconds firstPicture() {
        return kUsual + std::chrono::seconds(1) + kAsleep;
    }

private:
    static constexpr Milliseconds kUsual{10'000}, kAsleep{30'000};

    std::optional<Milliseconds> slowest_;
    bool hasUsedUp_ = false;  ///< at least once
};

}  // namespace vardex

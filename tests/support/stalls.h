#pragma once

#include <QTimer>
#include <algorithm>
#include <utility>

#include "runtime/datetime.h"

namespace vardex {

/// The longest time for which the GUI thread handled no event.
class Stalls {
public:
    Stalls() {
        QObject::connect(&timer_, &QTimer::timeout, &timer_, [this] {
            const std::int64_t now = tickMs();
            longest_ = std::max(longest_, now - std::exchange(last_, now));
        });
        timer_.start(5);
    }
    std::int64_t longestMs() const { return longest_; }
    /// Longer than on a busy machine, and shorter than for anything that hangs.
    static constexpr std::int64_t kHangMs = 900;

private:
    QTimer timer_;
    std::int64_t last_ = tickMs(), longest_ = 0;
};

}  // namespace vardex

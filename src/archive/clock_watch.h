#pragma once

#include <cstdint>
#include <optional>

namespace vardex {

/// Notices that the computer's clock was set: wrong, or right again. For a day nobody knows then
/// how old a recording really is.
class ClockWatch {
public:
    /// True when the clock has moved otherwise than the ticks since the last call. The clock in
    /// seconds since 1970, UTC; the ticks as tickMsWithSleep() counts them.
    bool wasSet(std::int64_t clockSeconds, std::int64_t ticksMs) {
        const std::int64_t ahead = clockSeconds - ticksMs / 1000;
        const std::int64_t before = ahead_.value_or(ahead);
        const bool moved = ahead > before + kTolerance || ahead < before - kTolerance;
        if (moved) doubtfulUntil_ = ticksMs + kDayMs;
        if (moved || !ahead_) ahead_ = ahead;
        return moved;
    }
    bool isDoubtful(std::int64_t ticksMs) const { return ticksMs < doubtfulUntil_; }

private:
    /// Every clock is put right by some seconds now and then.
    static constexpr std::int64_t kTolerance = 300;
    static constexpr std::int64_t kDayMs = 86'400'000;

    std::optional<std::int64_t> ahead_;  ///< of the ticks, in seconds
    std::int64_t doubtfulUntil_ = 0;
};

}  // namespace vardex

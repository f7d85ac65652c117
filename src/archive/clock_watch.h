#pragma once

#include <cstdint>
#include <optional>

namespace vardex {

class KeyStore;

/// Notices that the computer's clock was set: wrong, or right again. For a day nobody knows then
/// how old a recording really is. While the program did not run the clock may have been set, too.
class ClockWatch {
public:
    /// A key store, which must outlive it, keeps that day, and the time, over a restart.
    explicit ClockWatch(KeyStore* keys = nullptr) : keys_(keys) {}

    /// True when the clock has moved otherwise than the ticks since the last call, and on the first
    /// one when it has moved on by more than `mostAway` seconds since the program ran before; 0: by
    /// however much. The clock in seconds since 1970, UTC; the ticks as tickMsWithSleep() counts
    /// them.
    bool wasSet(std::int64_t clockSeconds, std::int64_t ticksMs, std::int64_t mostAway = 0);
    bool isDoubtful(std::int64_t ticksMs) const { return ticksMs < doubtfulUntil_; }

private:
    void takeUp(std::int64_t ticksMs);
    /// Seconds since the clock was seen last, before a restart as well.
    std::int64_t wasAwayFor(std::int64_t clockSeconds) const;
    void keep(std::int64_t clockSeconds, std::int64_t ticksMs) const;

    KeyStore* const keys_;
    std::optional<std::int64_t> ahead_;  ///< of the ticks, in seconds
    std::int64_t doubtfulUntil_ = 0;
};

}  // namespace vardex

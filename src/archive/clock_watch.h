#pragma once

#include <cstdint>
#include <optional>

namespace vardex {

class KeyStore;

/// Notices that the computer's clock was set: wrong, or right again. For a day nobody knows then
/// how old a recording really is.
class ClockWatch {
public:
    /// With a key store, which must outlive it, that day goes on after a restart.
    explicit ClockWatch(KeyStore* keys = nullptr) : keys_(keys) {}

    /// True when the clock has moved otherwise than the ticks since the last call. The clock in
    /// seconds since 1970, UTC; the ticks as tickMsWithSleep() counts them.
    bool wasSet(std::int64_t clockSeconds, std::int64_t ticksMs);
    bool isDoubtful(std::int64_t ticksMs) const { return ticksMs < doubtfulUntil_; }

private:
    void takeUp(std::int64_t ticksMs);
    void keep(std::int64_t ticksMs) const;

    KeyStore* const keys_;
    std::optional<std::int64_t> ahead_;  ///< of the ticks, in seconds
    std::int64_t doubtfulUntil_ = 0;
};

}  // namespace vardex

#pragma once

#include "runtime/datetime.h"

namespace vardex {

/// How far the clock is ahead of the ticks. Changes when the clock is set, or the computer sleeps.
inline Milliseconds clockLead(DateTime time = DateTime::now(), std::int64_t tick = tickMs()) {
    constexpr std::int64_t kPerMs = DateTime::kTicksPerSecond / 1000;
    return Milliseconds(time.ticks() / kPerMs - tick);
}

}  // namespace vardex

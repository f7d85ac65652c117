#pragma once

#include "settings/sms_settings.h"

namespace vardex {

/// How many SMS may still leave: so many in an hour, and so many in twelve. Ticks as of tickMs(),
/// since the clock on the wall jumps; only the settings keep its time.
class SmsLimits {
public:
    /// Goes on where the program ended.
    void restore(const SmsQueueSettings& settings, DateTime now, std::int64_t tick);
    void store(SmsQueueSettings& settings, DateTime now, std::int64_t tick) const;
    void set(int perHour, int perDay) { hour_.limit = perHour, day_.limit = perDay; }

    int left(std::int64_t tick);
    /// Every attempt counts, also one that fails.
    void count(std::int64_t tick);

private:
    struct Window {
        std::int64_t lengthMs;
        int limit = 0, count = 0;
        std::int64_t begin = 0;
        int left(std::int64_t tick);
    };
    static constexpr std::int64_t kHour = 3'600'000;
    Window hour_{kHour}, day_{12 * kHour};
};

}  // namespace vardex

#pragma once

#include <array>
#include <cstdint>

namespace vardex {

/// How much was written in the last two minutes, in steps of ten seconds.
class RecentBytes {
public:
    void add(std::int64_t bytes, std::int64_t nowMs) {
        Step& step = steps_[static_cast<std::size_t>(nowMs / kStepMs % kSteps)];
        if (step.number != nowMs / kStepMs) step = {nowMs / kStepMs, 0};
        step.bytes += bytes;
    }
    std::int64_t sum(std::int64_t nowMs) const {
        std::int64_t bytes = 0;
        for (const Step& step : steps_)
            if (nowMs / kStepMs - step.number < kSteps) bytes += step.bytes;
        return bytes;
    }

private:
    static constexpr std::int64_t kStepMs = 10'000, kSteps = 12;
    struct Step {
        std::int64_t number = -1'000;
        std::int64_t bytes = 0;
    };
    std::array<Step, kSteps> steps_;
};

}  // namespace vardex

#include "texts/intervals.h"

#include <limits>

namespace vardex {

static constexpr std::uint32_t kUnits[] = {1, 1000, 60'000, 3'600'000};

Interval Interval::of(std::uint32_t milliseconds) {
    for (int unit = 3; unit > 0; --unit)
        if (milliseconds >= kUnits[unit] && milliseconds % kUnits[unit] == 0)
            return {milliseconds / kUnits[unit], unit};
    return {std::max(milliseconds, 10U), 0};
}

std::uint32_t Interval::milliseconds() const {
    constexpr std::uint64_t kMost = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::uint32_t>(std::min(std::uint64_t(count) * kUnits[unit], kMost));
}

String Interval::text() const {
    constexpr std::uint32_t kShortest = 30;
    if (milliseconds() <= kShortest) return IntervalUnitTexts::everyPicture;
    return String::number(count) + u' ' + IntervalUnitTexts::shortNames.at(unit);
}

}  // namespace vardex

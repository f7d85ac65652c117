#include "ui/settingsdialogs/archive_choices.h"

#include <algorithm>

#include "texts/amounts.h"
#include "texts/plural_text.h"

namespace vardex {

/// The units of an age, and how many of each can be chosen.
static constexpr struct {
    std::uint32_t hours, most;
    const TextList<4>& words;
} kUnits[] = {{1, 23, AmountTexts::hours},
              {24, 29, AmountTexts::days},
              {30 * 24, 11, AmountTexts::months},
              {360 * 24, 5, AmountTexts::years}};

std::vector<ArchivePeriod> archivePeriods() {
    std::vector<ArchivePeriod> periods;
    for (const auto& unit : kUnits)
        for (std::uint32_t count = 1; count <= unit.most; ++count)
            periods.push_back({count, unit.hours});
    return periods;
}

String periodText(const ArchivePeriod& period) {
    for (const auto& unit : kUnits)
        if (unit.hours == period.unitHours) return PluralText(unit.words()).format(period.count);
    return PluralText(AmountTexts::hours()).format(period.hours());
}

std::uint32_t RecordingLength::minutesAt(int place) {
    return place < 59 ? place + 1 : (place - 58) * 60;
}

int RecordingLength::placeOf(std::uint32_t minutes) {
    const std::uint32_t place = minutes < 60 ? std::max(minutes, 1U) - 1 : minutes / 60 + 58;
    return static_cast<int>(std::min(place, std::uint32_t{lastPlace}));
}

String RecordingLength::textAt(int place) {
    const std::uint32_t minutes = minutesAt(place);
    return minutes < 60 ? PluralText(AmountTexts::minutes()).format(minutes)
                        : PluralText(AmountTexts::hours()).format(minutes / 60);
}

}  // namespace vardex

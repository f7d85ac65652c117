#include "ui/settingsdialogs/archive_choices.h"

#include <algorithm>

#include "texts/amounts.h"
#include "texts/plural_text.h"

namespace vardex {

namespace {

constexpr std::uint32_t kHour = 1, kDay = 24, kMonth = 30 * kDay, kYear = 12 * kMonth;

StringList wordsFor(std::uint32_t unitHours) {
    switch (unitHours) {
        case kDay:
            return AmountTexts::days();
        case kMonth:
            return AmountTexts::months();
        case kYear:
            return AmountTexts::years();
        default:
            return AmountTexts::hours();
    }
}

}  // namespace

std::vector<ArchivePeriod> archivePeriods() {
    constexpr ArchivePeriod kLongest[] = {{23, kHour}, {29, kDay}, {11, kMonth}, {5, kYear}};
    std::vector<ArchivePeriod> periods;
    for (const auto& [most, unit] : kLongest)
        for (std::uint32_t count = 1; count <= most; ++count) periods.push_back({count, unit});
    return periods;
}

String periodText(const ArchivePeriod& period) {
    return PluralText(wordsFor(period.unitHours)).format(period.count);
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

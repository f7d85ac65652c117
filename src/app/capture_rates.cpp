#include "app/capture_rates.h"

#include <algorithm>
#include <iterator>

namespace vardex::CaptureRates {

namespace {

constexpr std::uint32_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute,
                        kDay = 24 * kHour;
constexpr std::uint32_t kIntervals[] = {
    50,           100,          250,       500,         kSecond,      2 * kSecond,  5 * kSecond,
    10 * kSecond, 30 * kSecond, kMinute,   5 * kMinute, 10 * kMinute, 30 * kMinute, kHour,
    2 * kHour,    3 * kHour,    4 * kHour, 5 * kHour,   10 * kHour,   kDay,         2 * kDay,
    3 * kDay,     4 * kDay,     5 * kDay,  6 * kDay,    7 * kDay,     30 * kDay};

}  // namespace

std::uint32_t interval(int choice) {
    return choice >= 0 && choice < std::ssize(kIntervals) ? kIntervals[choice] : kIntervals[0];
}

std::optional<int> choiceFor(std::uint32_t intervalMs) {
    const auto* found = std::ranges::find(kIntervals, intervalMs);
    if (found == std::end(kIntervals)) return std::nullopt;
    return static_cast<int>(found - kIntervals);
}

int choiceForModel(int rate) {
    constexpr struct {
        int upTo, choice;
    } kRanges[] = {{0, 0},      {1, 1},      {3, 2},      {7, 3},      {20, 4},      {40, 5},
                   {119, 6},    {419, 7},    {1199, 8},   {2699, 9},   {5399, 10},   {8999, 11},
                   {12599, 12}, {16199, 13}, {19799, 14}, {35999, 15}, {107999, 16}, {2592000, 17}};
    for (const auto& range : kRanges)
        if (rate <= range.upTo) return range.choice;
    return 23;
}

std::optional<int> choiceOf(const SourceSettings& source) {
    const int rate = source.number(Keys::rate, -1);
    return rate >= 0 && rate < std::ssize(kIntervals) ? rate : choiceFor(source.captureInterval());
}

std::uint32_t intervalOf(const String& kind, int choice) {
    const SourceKind& known = SourceKind::of(kind);
    return known.pace == SourceKind::Pace::Chosen ? interval(choice) : known.usualMs;
}

}  // namespace vardex::CaptureRates

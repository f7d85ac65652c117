#include "archive/date_folder.h"

#include <algorithm>

#include "runtime/paths.h"

namespace vardex {

std::optional<DateFolder> DateFolder::of(const StringList& names) {
    std::optional<DateFolder> folder = DateFolder();
    for (const String& name : names)
        if (folder) folder = folder->child(name);
    return folder;
}

std::optional<DateFolder> DateFolder::atEndOf(const String& path) {
    const StringList names = PathTools::removeTrailingSeparator(path).split(u'/');
    for (int levels = kLevels; levels > 0; --levels)
        if (const auto folder = of(names.mid(names.size() - levels))) return folder;
    return std::nullopt;
}

std::optional<DateFolder> DateFolder::child(const String& name) const {
    const bool isNumber =
        !name.isEmpty() && name.size() <= 4 &&
        std::all_of(name.begin(), name.end(), [](QChar c) { return c >= u'0' && c <= u'9'; });
    if (!isNumber || isMinute()) return std::nullopt;
    Calendar time = start_.isSet() ? start_.calendar() : Calendar{.month = 1, .day = 1};
    int* const fields[kLevels] = {&time.year, &time.month, &time.day, &time.hour, &time.minute};
    *fields[level_] = name.toInt();
    DateFolder folder;
    folder.level_ = level_ + 1;
    folder.start_ = DateTime::fromCalendar(time);
    if (!folder.start_.isSet()) return std::nullopt;
    return folder;
}

DateTime DateFolder::end() const {
    constexpr std::int64_t kDay = 86400;
    constexpr std::int64_t kSeconds[kLevels + 1] = {0, 366 * kDay, 31 * kDay, kDay, 3600, 60};
    return start_.addSeconds(kSeconds[level_]);
}

bool DateFolder::isAheadOfClock() const {
    constexpr int kDate = 10;
    const DateTime tomorrow = DateTime::now().addSeconds(86'400);
    return start_.format().left(kDate) > tomorrow.format().left(kDate);
}

}  // namespace vardex

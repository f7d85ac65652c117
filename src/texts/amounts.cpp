#include "texts/amounts.h"

#include <QDateTime>
#include <QLocale>
#include <QTimeZone>

#include "texts/plural_text.h"

namespace vardex {

String sizeText(std::uint64_t bytes) {
    const std::pair<double, const Text&> units[] = {{1 << 30, AmountTexts::gigabytes},
                                                    {1 << 20, AmountTexts::megabytes},
                                                    {1 << 10, AmountTexts::kilobytes}};
    for (const auto& [size, word] : units) {
        const double value = static_cast<double>(bytes) / size;
        if (value <= 0.5) continue;
        String number = String::number(value, 'f', 2);
        while (number.endsWith(u'0')) number.chop(1);
        if (number.endsWith(u'.')) number.chop(1);
        return number.replace(u'.', AmountTexts::decimalPoint()) + u' ' + word();
    }
    return String::number(bytes) + u' ' + AmountTexts::bytes();
}

static String formatted(DateTime time, const String& format) {
    if (!time.isSet()) return {};
    const QLocale locale(UiText::language() == Language::Russian ? QLocale::Russian
                                                                 : QLocale::English);
    const Calendar at = time.calendar();
    // In UTC, every time exists. Where clocks go forward at midnight, one day begins at 1:00.
    return locale.toString(
        QDateTime({at.year, at.month, at.day}, {at.hour, at.minute, at.second}, QTimeZone::utc()),
        format);
}

String untilText(DateTime time, DateTime now) {
    constexpr std::int64_t kDay = 24 * 3600;
    if (time >= now.addSeconds(7 * kDay)) return momentText(time);
    return formatted(time, time < now.addSeconds(kDay) ? u"HH:mm"_s : u"ddd HH:mm"_s);
}

String momentText(DateTime time) { return formatted(time, u"d MMMM yyyy, HH:mm"_s); }

String exactMomentText(DateTime time) { return formatted(time, u"d MMM yyyy, HH:mm:ss"_s); }

String sinceText(DateTime time, DateTime now) {
    constexpr std::int64_t kHalfDay = 12 * 3600;
    const bool isRecent = now.totalSeconds() - time.totalSeconds() < kHalfDay;
    return isRecent ? textAfter(time.format(), u" "_s) : exactMomentText(time);
}

String dayText(DateTime time) {
    return time.isSet() ? formatted(time, u"d MMMM yyyy"_s) : String(u'—');
}

String weekdayText(DateTime time) { return formatted(time, u"ddd, d MMM yyyy"_s); }

String dateFieldFormat() {
    if (UiText::language() == Language::Russian) return u"dd.MM.yyyy"_s;
    const String usual = QLocale::system().dateFormat(QLocale::ShortFormat);
    if (usual.startsWith(u'y')) return u"yyyy-MM-dd"_s;
    return usual.startsWith(u'M') ? u"MM/dd/yyyy"_s : u"dd/MM/yyyy"_s;
}

String durationText(std::uint64_t seconds) {
    const std::pair<std::uint64_t, StringList> parts[] = {
        {seconds / 31'536'000, AmountTexts::years()},
        {seconds / 86'400 % 365, AmountTexts::days()},
        {seconds / 3600 % 24, AmountTexts::hours()},
        {seconds / 60 % 60, AmountTexts::minutes()}};
    String text;
    for (const auto& [count, forms] : parts) {
        if (count) text += PluralText(forms).format(static_cast<std::uint32_t>(count)) + u' ';
    }
    return text + PluralText(AmountTexts::seconds()).format(seconds % 60);
}

}  // namespace vardex

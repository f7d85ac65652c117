#include "webserver/web_archive_query.h"

#include <algorithm>

#include "webserver/web_addresses.h"
#include "webserver/web_query.h"

namespace vardex {

WebArchiveQuery WebArchiveQuery::read(const ByteString& query) {
    const auto value = [&](const char* name) { return WebQuery::queryValue(query, name); };
    const auto number = [&](const char* name) { return WebQuery::number(query, name); };
    return {
        .source = value(WebParameters::source),
        .day = textBefore(value(WebParameters::day), u" "_s),
        .hour = number(WebParameters::hour),
        .minute = number(WebParameters::minute),
        .timeOfDay = textAfter(value(WebParameters::day), u" "_s),
        .pageSize = std::clamp(number(WebParameters::rows), 5, 100),
        .quality = WebQuery::pictureQuality(query),
        .size = WebQuery::pictureScale(query),
        .pictures = !value(WebParameters::pictures).isEmpty(),
        .reverse = !value(WebParameters::reverse).isEmpty(),
        .page = std::min(number(WebParameters::page), 1'000'000),
        .known = number(WebParameters::known),
        .listed = value(WebParameters::listed),
    };
}

void WebArchiveQuery::chooseFrom(const StringList& days) {
    if (days.contains(day)) {
        listed = day;
        // Unless the user has set a time for the other day.
        if (!timeOfDay.isEmpty() && hour == 0 && minute == 0) {
            hour = toInt(textBefore(timeOfDay, u":"_s));
            minute = toInt(textAfter(timeOfDay, u":"_s));
        }
        timeOfDay.clear();
        return;
    }
    if (!days.contains(listed)) listed = days.value(0);
    if (day.isEmpty()) day = listed;  // it stays until the user chooses another one
    if (day == listed || !timeOfDay.isEmpty()) return;
    timeOfDay = u"%1:%2"_s.arg(hour).arg(minute);
    hour = minute = 0;
}

String WebArchiveQuery::dayText() const {
    return timeOfDay.isEmpty() ? day : day + u' ' + timeOfDay;
}

DateTime WebArchiveQuery::startTime() const {
    const StringList parts = splitString(listed, u"-"_s);
    if (parts.size() != 3) return DateTime::now();
    return DateTime::fromCalendar({.year = std::max(toInt(parts[0]), 2000),
                                   .month = std::max(toInt(parts[1]), 1),
                                   .day = toInt(parts[2]),
                                   .hour = hour,
                                   .minute = minute});
}

String WebArchiveQuery::text() const {
    StringList pairs{
        WebQuery::queryPair(WebParameters::source, source),
        WebQuery::queryPair(WebParameters::day, dayText()),
        WebQuery::queryPair(WebParameters::hour, hour),
        WebQuery::queryPair(WebParameters::minute, minute),
        WebQuery::queryPair(WebParameters::quality, quality),
        WebQuery::queryPair(WebParameters::size, size),
        WebQuery::queryPair(WebParameters::rows, pageSize),
    };
    if (pictures) pairs += WebQuery::queryPair(WebParameters::pictures, 1);
    if (reverse) pairs += WebQuery::queryPair(WebParameters::reverse, 1);
    return u'?' + pairs.join(u'&');
}

}  // namespace vardex

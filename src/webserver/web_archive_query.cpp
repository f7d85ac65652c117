#include "webserver/web_archive_query.h"

#include <algorithm>
#include <utility>

#include "webserver/web_addresses.h"
#include "webserver/web_query.h"

namespace vardex {

WebArchiveQuery WebArchiveQuery::read(const ByteString& query) {
    const auto value = [&](const char* name) { return WebQuery::queryValue(query, name); };
    const auto number = [&](const char* name) { return WebQuery::number(query, name); };
    return {
        .source = value(WebParameters::source),
        .day = textBefore(value(WebParameters::day), u" "_s),
        .earlier = textAfter(value(WebParameters::day), u" "_s),
        .hour = number(WebParameters::hour),
        .minute = number(WebParameters::minute),
        .pageSize = std::clamp(number(WebParameters::rows), 5, 100),
        .quality = WebQuery::pictureQuality(query),
        .size = WebQuery::pictureScale(query),
        .pictures = !value(WebParameters::pictures).isEmpty(),
        .reverse = !value(WebParameters::reverse).isEmpty(),
        .page = std::min(number(WebParameters::page), 1'000'000),
        .known = number(WebParameters::known),
    };
}

void WebArchiveQuery::chooseFrom(const StringList& days) {
    if (hour != 0 || minute != 0) earlier.clear();
    String before = earlier.section(u' ', 0, 0), time = earlier.section(u' ', 1, 1);
    const bool isOtherSource = earlier.section(u' ', 2) != source;
    if (isOtherSource && days.contains(before)) {
        day = std::exchange(before, {});
        hour = toInt(textBefore(time, u":"_s));
        minute = toInt(textAfter(time, u":"_s));
    }
    if (!days.contains(day)) {
        if (before.isEmpty() && !day.isEmpty()) {
            before = day;
            time = u"%1:%2"_s.arg(hour).arg(minute);
            hour = minute = 0;
        }
        day = days.value(0);
    }
    earlier = before.isEmpty() ? String() : u"%1 %2 %3"_s.arg(before, time, source);
}

String WebArchiveQuery::dayText() const { return earlier.isEmpty() ? day : day + u' ' + earlier; }

DateTime WebArchiveQuery::startTime() const {
    const StringList parts = splitString(day, u"-"_s);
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

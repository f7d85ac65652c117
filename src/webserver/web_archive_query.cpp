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
        .day = value(WebParameters::day),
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
    if (days.contains(day)) return;
    if (!day.isEmpty()) hour = minute = 0;
    day = days.value(0);
}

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
        WebQuery::queryPair(WebParameters::day, day),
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

#include "webserver/web_query.h"

#include "net/url.h"
#include "runtime/bytes.h"
#include "webserver/web_addresses.h"

namespace vardex::WebQuery {

ByteString queryParam(const ByteString& query, const ByteString& name) {
    for (const ByteString& part : query.split('&')) {
        const ByteString trimmedPart = part.trimmed();
        if (indexOfNoCase(trimmedPart, name + '=') != 0) continue;
        const ByteString value = trimmedPart.mid(name.size() + 1);
        if (!value.isEmpty()) return value;
    }
    return {};
}

String queryValue(const ByteString& query, const ByteString& name) {
    for (const ByteString& part : query.split('&')) {
        const QList<ByteString> sides = part.split('=');
        if (sides.size() != 2 || sides[0].trimmed() != name) continue;
        const String value = toString(UrlTools::percentDecode(sides[1].trimmed()));
        if (!value.isEmpty()) return value;
    }
    return {};
}

int number(const ByteString& query, const ByteString& name) {
    return toInt(queryValue(query, name));
}

int pictureQuality(const ByteString& query) {
    const int quality = number(query, WebParameters::quality);
    return quality > 0 ? quality : 30;
}

int pictureScale(const ByteString& query) {
    const int size = number(query, WebParameters::size);
    return size != 0 ? size : 100;
}

int streamInterval(const ByteString& query) {
    const int interval = number(query, WebParameters::interval);
    return interval == 0 ? 100 : std::max(interval, 50);
}

bool isStreamMode(const ByteString& query) {
    return indexOfNoCase(query, WebParameters::interval) >= 0;
}

String queryPair(const char* name, const String& value) {
    return QLatin1String(name) + u'=' + toString(UrlTools::formEncode(value));
}

String queryPair(const char* name, int value) { return queryPair(name, String::number(value)); }

Source sourceOfPath(const String& path) {
    if (!path.startsWith(WebAddresses::sourcePrefix)) return {};
    const String rest = path.mid(String(WebAddresses::sourcePrefix).size());
    if (!rest.contains(u'.')) return {};
    const String name = textBefore(rest, u"."_s);
    if (name == WebAddresses::allSources) return {.all = true};
    const std::uint32_t webId = toUnsigned(name);
    return {.webId = String::number(webId) == name ? webId : 0};
}

}  // namespace vardex::WebQuery

#include "net/service_addresses.h"

#include <QFile>

#include "net/url.h"
#include "runtime/log.h"

namespace vardex {

const ServiceAddresses& ServiceAddresses::current() {
    static const ServiceAddresses addresses = fromFile(qEnvironmentVariable("VARDEX_SERVICES"));
    return addresses;
}

ServiceAddresses ServiceAddresses::fromFile(const String& path) {
    if (path.isEmpty()) return {};
    QFile file(path);
    if (file.open(QIODevice::ReadOnly)) return fromText(toString(file.readAll()));
    writeLog(
        u"VARDEX_SERVICES names %1, which cannot be read. Vardex does not search for cameras"_s.arg(
            path));
    ServiceAddresses addresses;
    addresses.searchNetwork = u"none"_s;
    return addresses;
}

ServiceAddresses ServiceAddresses::fromText(const String& text) {
    ServiceAddresses result;
    const std::pair<String, String*> single[] = {
        {u"dynamicAddress"_s, &result.dynamicAddress},
        {u"relayControlList"_s, &result.relayControlList},
        {u"relayPublicList"_s, &result.relayPublicList},
        {u"update"_s, &result.update},
        {u"makers"_s, &result.makers},
        {u"smsGateway"_s, &result.smsGateway},
        {u"searchNetwork"_s, &result.searchNetwork},
    };
    for (const String& line : splitString(text, u"\n"_s, {.trim = true})) {
        const String name = textBefore(line, u"="_s).trimmed();
        const String value = textAfter(line, u"="_s).trimmed();
        for (const auto& [field, target] : single)
            if (name == field) *target = value;
        if (name == u"updateKeys"_s) result.updateKeys = value.split(u' ', Qt::SkipEmptyParts);
    }
    return result;
}

bool ServiceAddresses::exists(const String& url) {
    const String host = Url(url).host();
    return !host.isEmpty() && !host.endsWith(u".invalid"_s, Qt::CaseInsensitive);
}

}  // namespace vardex

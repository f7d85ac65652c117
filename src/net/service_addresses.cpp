#include "net/service_addresses.h"

#include "net/url.h"
#include "runtime/files.h"

namespace vardex {

const ServiceAddresses& ServiceAddresses::current() {
    static const ServiceAddresses addresses =
        fromText(toString(FileTools::readFile(qEnvironmentVariable("VARDEX_SERVICES"))));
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

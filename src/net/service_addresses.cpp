#include "net/service_addresses.h"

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
        {u"update"_s, &result.update},
        {u"makers"_s, &result.makers},
        {u"smsGateway"_s, &result.smsGateway},
    };
    for (const String& line : splitString(text, u"\n"_s, {.trim = true})) {
        const String name = trimmed(textBefore(line, u"="_s));
        const String value = trimmed(textAfter(line, u"="_s));
        const StringList values = value.split(u' ', Qt::SkipEmptyParts);
        for (const auto& [field, target] : single)
            if (name == field) *target = value;
        if (name == u"relayControl"_s) result.relayControl = values;
        if (name == u"relayPublic"_s) result.relayPublic = values;
        if (name == u"scanLocalNetwork"_s) result.scanLocalNetwork = toBool(value);
    }
    return result;
}

}  // namespace vardex

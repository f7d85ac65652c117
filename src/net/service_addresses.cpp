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
        {QStringLiteral("dynamicAddress"), &result.dynamicAddress},
        {QStringLiteral("update"), &result.update},
        {QStringLiteral("makers"), &result.makers},
        {QStringLiteral("smsGateway"), &result.smsGateway},
    };
    for (const String& line : splitString(text, QStringLiteral("\n"), {.trim = true})) {
        const String name = trimmed(textBefore(line, QStringLiteral("=")));
        const String value = trimmed(textAfter(line, QStringLiteral("=")));
        const StringList values = value.split(u' ', Qt::SkipEmptyParts);
        for (const auto& [field, target] : single)
            if (name == field) *target = value;
        if (name == QStringLiteral("relayControl")) result.relayControl = values;
        if (name == QStringLiteral("relayPublic")) result.relayPublic = values;
        if (name == QStringLiteral("scanLocalNetwork")) result.scanLocalNetwork = toBool(value);
    }
    return result;
}

}  // namespace vardex

#include "net/system_proxy.h"

#include "net/local_network.h"

namespace vardex {
namespace {

String variable(const char* name) {
    const ByteString small(name);
    const String value = qEnvironmentVariable(small.constData());
    return (value.isEmpty() ? qEnvironmentVariable(small.toUpper().constData()) : value).trimmed();
}

/// The variables hold an address or only "host:port".
String hostAndPort(const String& value) {
    if (value.isEmpty()) return {};
    const bool hasScheme = value.contains(u"://"_s);
    const Url url(hasScheme ? value : u"http://"_s + value);
    return url.host().isEmpty() ? String() : url.host() + u':' + String::number(url.port());
}

}  // namespace

SystemProxy SystemProxy::fromEnvironment() {
    return {hostAndPort(variable("http_proxy")), hostAndPort(variable("https_proxy")),
            splitString(variable("no_proxy"), u","_s, {.trim = true, .skipEmpty = true})};
}

String SystemProxy::proxyFor(const Url& url) const {
    const String& proxy = url.isSecure() ? https : http;
    const String host = url.host().toLower();
    if (LocalNetwork::isInHouse(host)) return {};
    for (const String& entry : direct) {
        const String name = entry.toLower();
        const String domain = name.startsWith(u'.') ? name : u'.' + name;
        if (name == u"*"_s || host == domain.mid(1) || host.endsWith(domain)) return {};
    }
    return proxy;
}

}  // namespace vardex

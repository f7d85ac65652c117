#include "net/system_proxy.h"

#include "net/local_network.h"
#include "texts/sending_texts.h"

namespace vardex {
namespace {

String variable(const char* name) {
    const ByteString small(name);
    const String value = qEnvironmentVariable(small.constData());
    return (value.isEmpty() ? qEnvironmentVariable(small.toUpper().constData()) : value).trimmed();
}

/// The variables hold an address or only "host:port".
String placeOf(const String& value) {
    const Url url(value.contains(u"://"_s) ? value : u"http://"_s + value);
    if (url.host().isEmpty()) return {};
    return url.user().isEmpty() ? url.place()
                                : url.user() + u':' + url.password() + u'@' + url.place();
}

}  // namespace

SystemProxy SystemProxy::fromEnvironment() {
    return {placeOf(variable("http_proxy")), placeOf(variable("https_proxy")),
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

String SystemProxy::shownWith(const Url& url) {
    const String proxy = fromEnvironment().proxyFor(url);
    if (proxy.isEmpty()) return url.host();
    return SendingTexts::throughProxy(url.host(), proxy.mid(proxy.lastIndexOf(u'@') + 1));
}

}  // namespace vardex

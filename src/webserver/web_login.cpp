#include "webserver/web_login.h"

#include "net/url.h"
#include "runtime/bytes.h"
#include "webserver/web_addresses.h"
#include "webserver/web_query.h"

namespace vardex::WebLogin {

Credentials ofQuery(const ByteString& query) {
    const auto decoded = [&](const char* name) {
        return toString(UrlTools::percentDecode(WebQuery::queryParam(query, name)));
    };
    return {decoded(WebParameters::login), decoded(WebParameters::password)};
}

ByteString removedFrom(const ByteString& query) {
    QList<ByteString> parts;
    for (const ByteString& part : query.split('&')) {
        const bool isLogin = indexOfNoCase(part, WebParameters::login) == 0 ||
                             indexOfNoCase(part, WebParameters::password) == 0;
        if (!part.isEmpty() && !isLogin) parts += part;
    }
    return parts.join('&');
}

Credentials typed(const Credentials& login) {
    const auto typed = [](String text) { return text.remove(u'\n').remove(u'\r'); };
    return {typed(login.user), typed(login.password)};
}

ByteString triedBy(const HttpRequest& request) {
    ByteString text;
    for (const Credentials& each : {request.credentials(), ofQuery(request.query())})
        if (!each.isEmpty()) text += toByteString(each.user + u'\n' + each.password + u'\n');
    return text;
}

/// Browsers join both with a colon, which the user name may contain, too.
static bool isSent(const HttpRequest& request, const Credentials& login) {
    const auto joined = [](const Credentials& each) {
        return toByteString(each.user + u':' + each.password);
    };
    return equalConstantTime(joined(typed(request.credentials())), joined(login));
}

bool isRight(const HttpRequest& request, const Credentials& web, const Credentials& registration) {
    if (isSent(request, web)) return true;
    if (!registration.isComplete()) return false;

    const Credentials written = ofQuery(request.query());
    bool right = false;
    for (const String& user : {web.user, registration.user}) {
        for (const String& password : {web.password, registration.password}) {
            const Credentials accepted{user, password};
            if (!accepted.isComplete()) continue;
            right |= isSent(request, accepted) || written.equal(accepted);
        }
    }
    return right;
}

}  // namespace vardex::WebLogin

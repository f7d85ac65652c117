#include "net/http_request.h"

#include "net/http_header.h"
#include "net/url.h"
#include "runtime/bytes.h"

namespace vardex {

HttpRequest::HttpRequest(const ByteString& text, const String& defaultPage) : text_(text) {
    valid_ = parseRequestLine(defaultPage);
    parseCredentials();
}

bool HttpRequest::parseRequestLine(const String& defaultPage) {
    const auto methodEnd = text_.indexOf(" ");
    if (methodEnd < 0 || text_.left(methodEnd) != "GET") return false;
    const auto targetEnd = text_.indexOf(" ", methodEnd + 1);
    if (targetEnd < 0) return false;
    ByteString target = text_.mid(methodEnd + 1, targetEnd - methodEnd - 1);
    if (target.contains('\r') || target.contains('\n')) return false;

    while (target.contains("//")) target.replace("//", "/");
    query_ = bytesAfter(target, "?");
    target = bytesBefore(target, "?");
    path_ = target == "/" ? defaultPage : cleanPath(UrlTools::decodeUtf8Escapes(target));
    return true;
}

void HttpRequest::parseCredentials() {
    static const ByteString scheme("basic ");
    const ByteString value = header("Authorization");
    if (!value.toLower().startsWith(scheme)) return;
    const ByteString credentials = ByteString::fromBase64(value.mid(scheme.size()));
    credentials_ = {toString(bytesBefore(credentials, ":")),
                    toString(bytesAfter(credentials, ":"))};
}

ByteString HttpRequest::header(const ByteString& name) const {
    return HttpHeader::value(text_, name);
}

String HttpRequest::cleanPath(const String& path) {
    String readable;
    for (const QChar c : path)
        if (c != u':' && !c.isNull()) readable += c == u'\\' ? QChar(u'/') : c;
    StringList steps = splitString(readable, u"/"_s, {.skipEmpty = true});
    steps.removeAll(u"."_s);
    steps.removeAll(u".."_s);
    return steps.join(u'/');
}

}  // namespace vardex

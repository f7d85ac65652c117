#include "webserver/http_response.h"

#include "runtime/bytes.h"

namespace vardex {

namespace {
const ByteString kStatusStart("HTTP/1.");
}

HttpResponse HttpResponse::alreadySent() {
    HttpResponse response;
    response.sent_ = true;
    return response;
}

void HttpResponse::setHeader(const ByteString& line) {
    ByteString clean = line;
    clean.replace('\r', "").replace('\n', "");
    clean = clean.trimmed() + kLineEnd;
    const ByteString name =
        clean.startsWith(kStatusStart) ? kStatusStart : bytesBefore(clean, ":") + ':';
    if (indexOfNoCase(kLineEnd + headers_, kLineEnd + name) >= 0) return;
    headers_ = name == kStatusStart ? clean + headers_ : headers_ + clean;
}

void HttpResponse::setChallenge(const ByteString& realm, const ByteString& page) {
    setHeader("HTTP/1.1 401 Unauthorized");
    setHeader("WWW-Authenticate: Basic realm=\"" + realm + "\", charset=\"UTF-8\"");
    setHeader("Content-Type: text/html; charset=utf-8");
    setBody(page);
}

int HttpResponse::status() const {
    return headers_.startsWith(kStatusStart) ? toInt(bytesAfter(headers_, " ")) : 200;
}

ByteString HttpResponse::toBytes() const { return headers_ + kLineEnd + body_; }

}  // namespace vardex

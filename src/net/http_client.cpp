#include "net/http_client.h"

#include <unistd.h>

#include <QFile>

#include "net/http_header.h"
#include "net/redirect_policy.h"
#include "net/system_proxy.h"
#include "runtime/bytes.h"
#include "runtime/files.h"

namespace vardex {
namespace {

constexpr qsizetype kMostHeader = 64 << 10;
constexpr int kPiece = 64 << 10;

int statusOf(const ByteString& header) {
    return header.startsWith("HTTP/") ? toInt(bytesAfter(header, " ")) : 0;
}

bool isSuccess(int status) { return status == 200 || status == 202; }

bool isHostName(const String& host) {
    for (const QChar c : host)
        if (!((c.unicode() < 128 && c.isLetterOrNumber()) || c == u'.' || c == u'-' || c == u'_'))
            return false;
    return !host.isEmpty();
}

/// Trimmed lines, each ended as the protocol wants it, and nothing that could begin a header of
/// its own behind an empty line.
ByteString headerLines(const String& text) {
    ByteString lines;
    for (const ByteString& line : toByteString(text).split('\n'))
        if (const ByteString plain = trimmed(line); !plain.isEmpty()) lines += plain + "\r\n";
    return lines;
}

}  // namespace

struct HttpClient::Request {
    Url url;
    ByteString login;  ///< "user:password"
    ByteString headers;
    ByteString body;
    Milliseconds timeout;
    StopToken stop;

    ByteString hostAndPort() const {
        return toByteString(url.host()) + ':' + ByteString::number(url.port());
    }
    ByteString text(bool throughProxy) const;
};

ByteString HttpClient::Request::text(bool throughProxy) const {
    const ByteString host = url.hasStandardPort() ? toByteString(url.host()) : hostAndPort();
    ByteString target = UrlTools::encodeTarget(url.requestTarget());
    if (!target.startsWith('/')) target.prepend('/');
    if (throughProxy) target.prepend("http://" + host);
    ByteString text =
        (body.isEmpty() ? "GET " : "POST ") + target + " HTTP/1.0\r\nHost: " + host + "\r\n";
    if (!login.isEmpty()) text += "Authorization: Basic " + login.toBase64() + "\r\n";
    text += ByteString("User-Agent: ") + kUserAgent + "\r\n" + headers;
    if (!body.isEmpty()) {
        if (HttpHeader::value(headers, "Content-Type").isEmpty())
            text += "Content-Type: application/x-www-form-urlencoded\r\n";
        if (HttpHeader::value(headers, "Content-Length").isEmpty())
            text += "Content-Length: " + ByteString::number(body.size()) + "\r\n";
    }
    return text + "\r\n" + body;
}

ByteString HttpClient::get(const String& url, const HttpOptions& options) {
    return sendRequest(url, options) ? readRest(options.timeout) : ByteString();
}

bool HttpClient::download(const String& url, const String& path, const HttpOptions& options) {
    if (!sendRequest(url, options)) return false;
    return FileTools::replaceFile(path, [&](const String& temporaryPath) {
        QFile file(temporaryPath);
        if (!file.open(QIODevice::WriteOnly)) return false;
        for (;;) {
            const ByteString piece = readBody(kPiece, options.timeout);
            if (piece.isEmpty()) return complete_ && file.flush() && fsync(file.handle()) == 0;
            if (file.write(piece) != piece.size()) return false;
        }
    });
}

bool HttpClient::sendRequest(const String& url, const HttpOptions& options) {
    resetProgress();
    header_.clear();
    pending_.clear();
    succeeded_ = untrusted_ = ended_ = complete_ = false;
    Request request{Url(url),        {},          headerLines(options.headers), options.body,
                    options.timeout, options.stop};
    for (int followed = 0;; ++followed) {
        const Url& at = request.url;
        if (!at.isWeb() || !isHostName(at.host())) return false;
        if (!at.user().isEmpty()) request.login = toByteString(at.user() + u':' + at.password());
        const String proxy = SystemProxy::fromEnvironment().proxyFor(at);
        if (!connect(request, proxy)) return false;
        // Not checked: a server may answer, and close, before it has read everything.
        stream_.writeAll(request.text(!proxy.isEmpty() && !at.isSecure()), request.timeout);
        if (!readHeader(request.timeout)) return false;
        const ByteString location = headerValue("Location");
        const int status = statusCode();
        if (status / 100 != 3 || location.isEmpty()) break;

        const Url next = at.resolve(toString(location));
        const Redirect verdict = judgeRedirect(at, next, followed);
        if (verdict == Redirect::Refuse) return false;
        if (verdict == Redirect::Fetch) request = {next, {}, {}, {}, options.timeout, options.stop};
        request.url = next;
        // It has arrived, and what it led to is elsewhere: never post twice.
        if (status <= 303) request.body.clear();
    }
    expected_ = HttpHeader::contentLength(header_);
    limit_ = expected_;
    if (options.limit > 0 && (limit_ == 0 || options.limit < limit_)) limit_ = options.limit;
    succeeded_ = isSuccess(statusCode()) && hasBody(request.timeout);
    return succeeded_;
}

bool HttpClient::connect(const Request& request, const String& proxy) {
    const Url& url = request.url;
    const String host = proxy.isEmpty() ? url.host() : textBefore(proxy, u":"_s);
    const int port = proxy.isEmpty() ? url.port() : toInt(textAfter(proxy, u":"_s));
    const Milliseconds limit = std::min(request.timeout, TcpStream::kConnectLimit);
    if (!stream_.connect(host, port, limit, request.stop)) return false;
    if (!url.isSecure()) return true;
    if (!proxy.isEmpty() && !openTunnel(request)) return false;
    const TcpStream::State state = stream_.startTls(url.host(), request.timeout);
    untrusted_ = state == TcpStream::State::Untrusted;
    return state == TcpStream::State::Ready;
}

bool HttpClient::openTunnel(const Request& request) {
    const ByteString host = request.hostAndPort();
    return stream_.writeAll("CONNECT " + host + " HTTP/1.0\r\nHost: " + host +
                                "\r\nUser-Agent: " + kUserAgent + "\r\n\r\n",
                            request.timeout) &&
           readHeader(request.timeout) && isSuccess(statusCode());
}

/// False when no whole header came.
bool HttpClient::readHeader(Milliseconds timeout) {
    header_.clear();
    pending_.clear();
    ByteString piece(kPiece, Qt::Uninitialized);
    while (header_.size() <= kMostHeader) {
        const auto [state, count] = stream_.read(piece.data(), kPiece, timeout);
        if (state != TcpStream::State::Ready) return false;
        header_.append(piece.constData(), count);
        const HttpHeader::End end = HttpHeader::findEnd(header_);
        if (end.body < 0) continue;
        pending_ = header_.mid(end.body);
        header_.truncate(end.header);
        return header_.size() <= kMostHeader;
    }
    return false;
}

/// Waits for the first byte of the body.
bool HttpClient::hasBody(Milliseconds timeout) {
    if (!pending_.isEmpty()) return true;
    if (expected_ == 0 && !headerValue("Content-Length").isEmpty()) return false;
    char byte = 0;
    if (stream_.read(&byte, 1, timeout).state != TcpStream::State::Ready) return false;
    pending_ = ByteString(1, byte);
    return true;
}

ByteString HttpClient::readBody(int most, Milliseconds timeout) {
    if (!succeeded_ || ended_ || most <= 0) return {};
    const std::int64_t left = limit_ > 0 ? limit_ - received_ : most;
    const int size = static_cast<int>(std::min<std::int64_t>(most, left));
    ByteString piece;
    if (!pending_.isEmpty()) {
        piece = pending_.left(size);
        pending_.remove(0, piece.size());
    } else {
        piece.resize(size);
        const auto [state, count] = stream_.read(piece.data(), size, timeout);
        piece.truncate(count);
        ended_ = state == TcpStream::State::Closed;
        complete_ = ended_ && expected_ == 0;
    }
    received_ += piece.size();
    if (limit_ > 0 && received_ >= limit_) ended_ = complete_ = true;
    return piece;
}

ByteString HttpClient::readRest(Milliseconds timeout) {
    if (limit_ > kMostInMemory) return {};
    ByteString body;
    for (;;) {
        const ByteString piece = readBody(kPiece, timeout);
        if (piece.isEmpty()) return ended_ ? body : ByteString();
        if (body.size() + piece.size() > kMostInMemory) return {};
        body += piece;
    }
}

ByteString HttpClient::headerValue(const ByteString& name) const {
    return HttpHeader::value(header_, name);
}
int HttpClient::statusCode() const { return statusOf(header_); }

}  // namespace vardex

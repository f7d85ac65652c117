#pragma once

#include "runtime/text.h"

namespace vardex {

/// A reply while it is put together: header lines, then the body. The first value that is set for a
/// header stays, so whoever knows best goes first.
class HttpResponse {
public:
    /// For a handler that has written to the connection itself: nothing more is sent, and the
    /// connection closes.
    static HttpResponse alreadySent();
    bool isSent() const { return sent_; }

    /// False as long as nothing was set: nobody has answered yet.
    bool hasContent() const { return !headers_.isEmpty() || !body_.isEmpty(); }

    /// One line, "Name: value" or a status line ("HTTP/1.1 404 Not Found"). Line breaks in it are
    /// dropped, so a value from outside can't become a header of its own.
    void setHeader(const ByteString& line);
    void setBody(const ByteString& body) { body_ = body; }
    const ByteString& body() const { return body_; }

    /// Asks the browser for a user name and a password; it shows the page when there are none.
    void setChallenge(const ByteString& realm, const ByteString& page);

    /// 200 unless a status line says otherwise.
    int status() const;
    ByteString toBytes() const;

private:
    static constexpr char kLineEnd[] = "\r\n";

    ByteString headers_;
    ByteString body_;
    bool sent_ = false;
};

}  // namespace vardex

#pragma once

#include <atomic>

#include "net/tcp_stream.h"
#include "net/url.h"

namespace vardex {

/// What a request may say beyond its address.
struct HttpOptions {
    /// Makes it a POST; a form unless the headers name another content type.
    ByteString body{};
    /// Lines of "Name: value".
    String headers{};
    /// For each wait: the connection, the header, each piece of the body.
    Milliseconds timeout{30000};
    /// Ends the request, and every readBody() of its answer, at once.
    StopToken stop{};
};

/// One HTTP request at a time, each on its own connection: through the system's proxy, following
/// redirections, the answer in memory, in a file, or read piece by piece as it comes.
///
/// Only the status codes 200 and 202 count as success. A client belongs to one thread at a time;
/// other threads may read its progress.
class HttpClient {
public:
    HttpClient();
    ~HttpClient();

    /// The body of the answer; empty when the request failed. At most 32 MB.
    ByteString get(const String& url, const HttpOptions& options = {});
    /// Writes the body into the file, of any size; a failed download leaves no file behind.
    bool download(const String& url, const String& path, const HttpOptions& options = {});

    /// Sends the request and reads the header. True when an answer with a body follows.
    bool sendRequest(const String& url, const HttpOptions& options = {});
    /// The next `limit` bytes of the body, fewer only at its end; 0 stands for the rest. Empty when
    /// the connection failed or the time ran out.
    ByteString readBody(int limit, Milliseconds timeout);
    /// Whatever of the body is there, at most `most` bytes; waits only for the first. Empty at the
    /// end and after a failure.
    ByteString readSome(int most, Milliseconds timeout);
    /// True when the body was read to its announced end, or until the server closed.
    bool isComplete() const { return complete_; }

    /// The status line and header lines of the last answer.
    const ByteString& responseHeader() const { return header_; }
    /// The value of one of them; empty when there is none.
    ByteString headerValue(const ByteString& name) const;
    int statusCode() const;

    void close();

    void resetProgress();
    std::int64_t receivedBytes() const { return received_; }
    /// 0 while the length is unknown.
    double percentDone() const;

private:
    bool perform(const String& url, const HttpOptions& options);
    bool openTunnel(const Url& url, const HttpOptions& options);
    bool readHeader(Milliseconds timeout);
    TcpStream::Moved receive(char* buffer, int size, Milliseconds timeout);

    TcpStream stream_;
    ByteString header_;
    ByteString pending_;  ///< body bytes that came with the header
    bool succeeded_ = false;
    bool complete_ = false;
    std::atomic<std::int64_t> expected_{0}, received_{0};
};

}  // namespace vardex

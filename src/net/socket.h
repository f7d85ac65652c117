#pragma once

#include "net/tcp_stream.h"

namespace vardex {

/// The client's end of a mail or text protocol: connects within 10 seconds, plain or under TLS, and
/// counts bytes. Receiving answers 0 when the peer has closed, -1 for a time-out or failure.
class Socket {
public:
    static constexpr Milliseconds kSendLimit{30000};

    /// The stop ends every operation at once.
    explicit Socket(StopToken stop = {}) : stop_(std::move(stop)) {}

    enum class Security { Plain, Tls };
    /// Closes the connection before. errno is EINVAL when there is no such host.
    bool connectTo(const String& host, int port, Security security);
    /// On a connection that is still plain. Without a name, for the host given to connectTo().
    bool startTls(const String& host = {});

    /// One piece of the data, as much as the connection takes.
    int sendWait(const char* data, int length, Milliseconds limit);
    int receiveWait(char* buffer, int size, Milliseconds limit);
    /// The length, or -1 when not everything could be sent.
    int sendAll(const ByteString& data);

    void close() { stream_.close(); }

private:
    TcpStream stream_;
    StopToken stop_;
    String host_;
};

}  // namespace vardex

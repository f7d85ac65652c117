#pragma once

#include <memory>

#include "runtime/thread.h"

namespace vardex {

/// One TCP connection, plain or under TLS: what every protocol of the program speaks through.
///
/// Every operation takes a time limit, and ends at once when the stop comes that the connection was
/// made with. A stream belongs to one thread at a time.
class TcpStream {
public:
    /// How long it is worth waiting for a host to accept a connection.
    static constexpr Milliseconds kConnectLimit{10000};

    TcpStream();
    /// Takes over the descriptor of an accepted connection.
    TcpStream(int descriptor, const StopToken& stop);
    ~TcpStream();
    TcpStream(TcpStream&& other) noexcept;
    TcpStream& operator=(TcpStream&& other) noexcept;

    /// Closes what was open and connects to a name or dotted address.
    bool connect(const String& host, int port, Milliseconds limit, const StopToken& stop);
    /// Lets another stop end the waiting from now on.
    void setStop(const StopToken& stop);

    enum class State {
        Ready,     ///< it is done
        TimedOut,  ///< the limit came first
        Closed,    ///< the peer has closed the connection
        Stopped,
        Untrusted,  ///< the peer's certificate is not valid, or was issued for another host
        Failed,
    };

    /// Begins TLS as the client, from the first byte or later. Whatever goes wrong closes the
    /// connection, so that nothing secret is ever said in the open.
    State startTls(const String& host, Milliseconds limit);

    struct Moved {
        State state = State::Failed;
        int count = 0;  ///< above 0 only with Ready
    };
    /// Takes what is there, up to `size` bytes, or waits for the first. A limit of 0 never waits.
    Moved read(char* buffer, int size, Milliseconds limit);
    struct Text {
        State state = State::Failed;
        ByteString bytes{};
    };
    /// Everything up to and with `end`: a line, a header. What came behind it stays for the next
    /// reading. An empty `end` never comes: that reads until the peer closes.
    ///
    /// The limit holds for the whole, however steadily the peer sends. More than `most` bytes are a
    /// failure. When it is not Ready, the bytes are what came so far.
    Text readUntil(const ByteString& end, int most, Milliseconds limit);

    /// Hands over as much as the connection takes at once.
    Moved write(const char* data, int size, Milliseconds limit);
    /// Hands over everything. `limit` holds for each wait, `whole` for all of them together.
    bool writeAll(const ByteString& data, Milliseconds limit,
                  Milliseconds whole = std::chrono::hours(24));

    void close();
    bool isOpen() const;
    /// Whether the whole internet can reach the peer.
    bool isPeerPublic() const;
    /// For poll(), after read() has said TimedOut: the stream may have bytes that the system has
    /// handed over already. -1 while closed.
    int descriptor() const;

private:
    struct Connection;
    std::unique_ptr<Connection> connection_;
};

}  // namespace vardex

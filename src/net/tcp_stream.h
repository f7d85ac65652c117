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
    /// Begins TLS as the client. The certificate must be valid and name the host.
    bool startTls(const String& host, Milliseconds limit);

    /// Lets another stop end the waiting from now on.
    void setStop(const StopToken& stop);

    enum class State {
        Ready,     ///< bytes were moved
        TimedOut,  ///< nothing moved within the limit
        Closed,    ///< the peer has closed the connection
        Stopped,
        Failed,
    };
    struct Moved {
        State state = State::Failed;
        int count = 0;  ///< above 0 only with Ready
    };
    /// Takes what is there, up to `size` bytes, or waits for the first. A limit of 0 never waits.
    Moved read(char* buffer, int size, Milliseconds limit);
    /// Hands over as much as the connection takes at once.
    Moved write(const char* data, int size, Milliseconds limit);
    /// Hands over everything; the limit holds for each wait, not for the whole.
    bool writeAll(const ByteString& data, Milliseconds limit);

    void close();
    bool isOpen() const;
    bool isTls() const;
    /// For poll(); -1 while closed.
    int descriptor() const;

private:
    struct Connection;
    std::unique_ptr<Connection> connection_;
};

}  // namespace vardex

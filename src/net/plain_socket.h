#pragma once

#include "net/tcp_stream.h"

namespace vardex {

/// A connection whose owner asks again and again whether something came: receiving answers 0 for
/// "nothing yet" and -1 when the connection is closed or failed. Copies share the connection; the
/// last of them closes it.
class PlainSocket {
public:
    enum class Mode {
        Blocking,     ///< send and receive wait, until the stop comes
        NonBlocking,  ///< they answer at once
    };

    PlainSocket() = default;

    /// False when the host does not answer within the limit. The connection before is closed.
    bool connect(const String& host, int port, Milliseconds limit, const StopToken& stop);
    /// Also for addresses with https.
    bool startTls(const String& host, Milliseconds limit);
    /// False without a connection.
    bool setMode(Mode mode);

    int receive(char* buffer, int size);
    int send(const char* data, int length);

    /// True once an operation found the connection lost.
    bool isBroken() const { return broken_; }
    bool isOpen() const { return stream_ && stream_->isOpen(); }
    /// For poll(); -1 without a connection.
    int descriptor() const { return stream_ ? stream_->descriptor() : -1; }

    /// Tells the peer that nothing more comes and ends every copy's waiting.
    bool shutdownBoth();
    void close();

private:
    int count(const TcpStream::Moved& moved);
    Milliseconds limit() const;

    std::shared_ptr<TcpStream> stream_;
    Mode mode_ = Mode::Blocking;
    bool broken_ = false;
};

}  // namespace vardex

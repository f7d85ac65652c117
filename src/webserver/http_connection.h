#pragma once

#include <atomic>
#include <optional>

#include "net/tcp_stream.h"

namespace vardex {

/// The server's end of one browser's connection. Everything ends when the server stops, and nothing
/// waits longer than a peer of good will needs.
class HttpConnection {
public:
    HttpConnection(TcpStream accepted, StopToken stop);

    /// The head of the next request; nothing when none came whole, in time and of a sane size.
    std::optional<ByteString> receiveRequest();

    /// False when the browser is gone or takes less than 2 KB a second.
    bool send(const ByteString& bytes);
    /// Hands over what the connection takes at once of the bytes from `from` on, and says how much;
    /// -1 when the browser is gone.
    int sendNow(const ByteString& bytes, qsizetype from);
    /// When so many bytes must have been taken.
    static std::int64_t sendDeadline(qsizetype bytes);
    /// Waits; false when the browser leaves or the server stops first.
    bool pause(Milliseconds time);
    /// A pause that makes guessing passwords slow.
    bool pauseAfterWrongLogin();

    /// For live pictures: keeps only little in the system's send buffer, so that on a slow line the
    /// next picture is a new one, not one from half a minute ago.
    void preferNewest();

    void close() { stream_.close(); }

    int descriptor() const { return stream_.descriptor(); }
    /// The other end: its address, and its port when that is on this computer, else 0.
    const String& peer() const { return peer_; }
    int localPeerPort() const { return localPeerPort_; }
    const StopToken& stopToken() const { return stop_; }

    /// A connection that waits for a request is given up when the server has no place for a new
    /// one. So is this one from now on, although it is served, until it has sent the next request.
    void giveWay() { givesWaySince_ = tickMs(); }
    /// 0: it keeps its place.
    const std::atomic<std::int64_t>& givesWaySince() const { return givesWaySince_; }

    /// Whether its last log-in was the right one. Then it keeps its place.
    bool isLetIn() const { return isLetIn_; }
    void setLetIn(bool isLetIn);

private:
    StopToken stop_;
    TcpStream stream_;
    String peer_;
    int localPeerPort_ = 0;
    bool isLetIn_ = false;
    std::atomic<std::int64_t> givesWaySince_{0};
};

}  // namespace vardex

#pragma once

#include <map>

#include "net/tcp_stream.h"
#include "net/url.h"

namespace vardex {

/// How long the relay's client waits, and how often it tries.
struct RelayTimes {
    /// For the whole answer to a request, once the connection is there.
    Milliseconds answer{5000};
    int tries = 10;
    Milliseconds betweenTries{500};
    /// For all tries together.
    Milliseconds request{30'000};

    /// After a control connection that did not come about, and after a refusal for good.
    Milliseconds retry{10'000}, retryRefused{3'600'000};
    /// Then a new control connection takes its place.
    Milliseconds control{300'000};
    /// Without a byte for so long a forwarded connection ends.
    Milliseconds idle{20'000};
};

/// The headers of a request, in the order in which they are sent.
using RelayHeaders = std::map<ByteString, ByteString>;

/// What a relay answers.
struct RelayAnswer {
    enum class Kind {
        None,       ///< not in time, or nothing that can be used
        Untrusted,  ///< nobody vouches for its certificate
        Accepted,   ///< the connection may stay
        Text,
    } kind = Kind::None;
    /// The whole answer; behind an acceptance what came with it.
    ByteString text{};
    /// Open only with Accepted.
    TcpStream stream{};

    /// Without the head, when it is an HTTP answer.
    ByteString body() const;
};

/// Asks the relay, following where it leads to, again when nothing useful comes.
RelayAnswer askRelay(const Url& relay, const RelayHeaders& headers, const RelayTimes& times,
                     const StopToken& stop);

// What the function above is made of:

/// `begin` is the first byte of the disguise, any one.
ByteString relayRequest(const String& host, const RelayHeaders& headers, std::uint8_t begin);

/// What the bytes that have come so far amount to. `ended`: nothing more will come.
struct RelayReply {
    enum class Kind {
        Unfinished,
        Accepted,
        Moved,
        Text,
        Useless,
        Untrusted
    } kind = Kind::Unfinished;
    /// As in RelayAnswer; with Moved the new address.
    ByteString text{};
};
RelayReply readRelayReply(const ByteString& bytes, bool ended);

}  // namespace vardex

#pragma once

#include <functional>

#include "support/loopback_server.h"

namespace vardex {

/// The key exchanges of a greeting that fits into one network packet.
inline const ByteString kBriefKeyExchanges = ByteString::fromHex("000a000a0008001d001700180019");

/// The first bytes that a client sends to a TLS server, which then hangs up.
inline ByteString tlsGreeting(const std::function<void(int port)>& connect) {
    ByteString greeting;
    {
        const LoopbackServer server([&](LoopbackConnection& peer) {
            const ByteString bytes = peer.receive();
            if (greeting.isEmpty()) greeting = bytes;
        });
        connect(server.port());
    }
    return greeting;
}

}  // namespace vardex

#pragma once

#include <vector>

#include "net/relay/relay_message.h"

namespace vardex {

/// What one forwarded connection does with what comes from the relay and from the web server. Knows
/// no sockets: whoever holds them brings what has come, and takes what is to be handed over.
///
/// The relay uses one connection for browsers that come one after the other; each has a visit of
/// its own to the web server.
class RelayForwarding {
public:
    explicit RelayForwarding(const ByteString& login);

    void takeFromRelay(const ByteString& bytes);
    void takeFromWebServer(const ByteString& bytes);
    void noteWebServerClosed();

    /// To be handed over, and removed here.
    ByteString toRelay, toWebServer;
    /// With another number, the connection to the web server belongs to somebody who has left.
    int visit() const { return visit_; }
    /// The address of the browser that spoke last.
    std::uint32_t browser() const { return browser_; }
    /// How many browsers the relay has announced here since the last call.
    int takeAnnounced() { return std::exchange(announced_, 0); }
    /// Nothing more is to be said.
    bool isOver() const { return stage_ == Stage::Over || reader_.isBroken(); }

private:
    enum class Stage {
        Open,
        Asked,     ///< the web server has closed, and the relay was told
        Returned,  ///< it wants to close the connection, and was answered
        Over,
    };
    void handle(const RelayMessage& message);
    void answerClosing(const ByteString& data);
    void endVisit();
    /// As the web server wants it: told by its head who asks, not for whom.
    ByteString request(const RelayMessage& message) const;
    void say(std::uint32_t type, const ByteString& data = {});

    const ByteString account_;
    RelayMessageReader reader_;
    Stage stage_ = Stage::Open;
    std::vector<RelayMessage> kept_;  ///< requests that came while the last visit was ending
    int visit_ = 0;
    std::uint32_t browser_ = 0;
    int announced_ = 0;
};

}  // namespace vardex

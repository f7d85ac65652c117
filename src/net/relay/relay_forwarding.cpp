#include "net/relay/relay_forwarding.h"

#include "net/local_network.h"
#include "net/service_protocol.h"

namespace vardex {

namespace {

const ByteString kVersion = " HTTP/1.1";
constexpr std::size_t kMostKept = 16;

}  // namespace

RelayForwarding::RelayForwarding(const ByteString& login)
    : account_(kVersion + RelayWords::accountHeader + login) {}

void RelayForwarding::takeFromRelay(const ByteString& bytes) {
    reader_.add(bytes);
    while (!isOver()) {
        const auto message = reader_.next();
        if (!message) return;
        handle(*message);
    }
}

void RelayForwarding::handle(const RelayMessage& message) {
    switch (message.type) {
        case RelayMessage::Data:
            browser_ = message.address;
            if (stage_ == Stage::Open)
                toWebServer += request(message);
            else if (kept_.size() < kMostKept)
                kept_.push_back(message);
            else
                stage_ = Stage::Over;
            return;
        case RelayMessage::Announce:
            ++announced_;
            return;
        case RelayMessage::Probe:
            return say(RelayMessage::Alive);
        case RelayMessage::Closing:
            return answerClosing(message.data);
        default:
            return;
    }
}

void RelayForwarding::answerClosing(const ByteString& data) {
    if (stage_ == Stage::Open) {
        endVisit();
        return say(RelayMessage::Closing, data);
    }
    if (!data.isEmpty()) {
        if (stage_ == Stage::Asked) say(RelayMessage::Closing, data);
        stage_ = stage_ == Stage::Asked ? Stage::Returned : Stage::Over;
        return;
    }
    stage_ = Stage::Open;
    for (const RelayMessage& message : std::exchange(kept_, {})) toWebServer += request(message);
}

void RelayForwarding::takeFromWebServer(const ByteString& bytes) {
    for (qsizetype at = 0; at < bytes.size(); at += RelayMessage::kMostData)
        say(RelayMessage::Data, bytes.mid(at, RelayMessage::kMostData));
}

void RelayForwarding::noteWebServerClosed() {
    endVisit();
    stage_ = Stage::Asked;
    say(RelayMessage::Closing);
}

void RelayForwarding::endVisit() {
    toWebServer.clear();
    ++visit_;
}

ByteString RelayForwarding::request(const RelayMessage& message) const {
    ByteString text = ByteString(message.data).replace(account_, kVersion);
    const qsizetype version = text.indexOf(kVersion);
    const qsizetype lineEnd = version < 0 ? -1 : text.indexOf("\r\n", version);
    if (lineEnd >= 0)
        text.insert(lineEnd, RelayWords::browserHeader +
                                 toByteString(LocalNetwork::addressText(message.address)));
    return text;
}

void RelayForwarding::say(std::uint32_t type, const ByteString& data) {
    toRelay += RelayMessage{type, data}.bytes();
}

}  // namespace vardex

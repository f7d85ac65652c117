#include "net/relay/relay_message.h"

#include <QtEndian>

namespace vardex {

ByteString RelayMessage::bytes() const {
    char head[kHead];
    qToLittleEndian(static_cast<std::uint32_t>(kHead + data.size()), head);
    qToLittleEndian(type, head + 4);
    qToBigEndian(address, head + 8);
    return ByteString(head, kHead) + data;
}

std::optional<RelayMessage> RelayMessageReader::next() {
    if (broken_ || bytes_.size() < 4) return {};
    const auto length = qFromLittleEndian<std::uint32_t>(bytes_.constData());
    broken_ = length < RelayMessage::kHead || length > RelayMessage::kMost;
    if (broken_ || bytes_.size() < length) return {};
    const RelayMessage message{qFromLittleEndian<std::uint32_t>(bytes_.constData() + 4),
                               bytes_.mid(RelayMessage::kHead, length - RelayMessage::kHead),
                               qFromBigEndian<std::uint32_t>(bytes_.constData() + 8)};
    bytes_.remove(0, length);
    return message;
}

}  // namespace vardex

#pragma once

#include <optional>

#include "runtime/text.h"

namespace vardex {

/// What relay and program say to each other once a connection is accepted.
struct RelayMessage {
    enum Type : std::uint32_t {
        Data,      ///< of a browser, or for it
        Announce,  ///< a browser is there: open a forwarded connection
        Probe,     ///< are you there?
        Alive,     ///< yes
        Closing,
    };
    std::uint32_t type = Data;
    ByteString data{};
    /// The browser's, with Data from the relay.
    std::uint32_t address = 0;

    static constexpr qsizetype kHead = 12, kMost = 4096, kMostData = kMost - kHead;
    /// As it is sent; no more than kMostData bytes of data.
    ByteString bytes() const;
};

/// Takes the messages out of what comes, however it is cut.
class RelayMessageReader {
public:
    void add(const ByteString& bytes) { bytes_ += bytes; }
    std::optional<RelayMessage> next();
    /// A length that cannot be: nothing behind it can be understood.
    bool isBroken() const { return broken_; }

private:
    ByteString bytes_;
    bool broken_ = false;
};

}  // namespace vardex

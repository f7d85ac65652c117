#pragma once

#include <ogg/ogg.h>

#include <vector>

#include "runtime/text.h"

namespace vardex {

/// One logical stream of an Ogg file: takes an encoder's packets, gives whole pages.
class OggStream {
public:
    struct Page {
        ByteString bytes;
        /// Of the last packet that ends on the page; -1 when none does.
        std::int64_t granulePosition = -1;
    };

    explicit OggStream(int serialNumber);
    ~OggStream();
    OggStream(const OggStream&) = delete;
    OggStream& operator=(const OggStream&) = delete;

    void put(ogg_packet& packet) { ogg_stream_packetin(&state_, &packet); }
    /// Everything since the last call, the last page ending with the last packet. The very first
    /// packet has a page to itself.
    std::vector<Page> takePages();

private:
    ogg_stream_state state_{};
};

}  // namespace vardex

#include "processing/ogg_stream.h"

namespace vardex {

namespace {

OggStream::Page copyOf(const ogg_page& page) {
    OggStream::Page copy;
    copy.bytes.reserve(page.header_len + page.body_len);
    copy.bytes.append(reinterpret_cast<const char*>(page.header), page.header_len);
    copy.bytes.append(reinterpret_cast<const char*>(page.body), page.body_len);
    copy.granulePosition = ogg_page_granulepos(&page);
    return copy;
}

}  // namespace

OggStream::OggStream(int serialNumber) { ogg_stream_init(&state_, serialNumber); }

OggStream::~OggStream() { ogg_stream_clear(&state_); }

std::vector<OggStream::Page> OggStream::takePages() {
    std::vector<Page> pages;
    ogg_page page;
    while (ogg_stream_flush(&state_, &page) != 0) pages.push_back(copyOf(page));
    return pages;
}

}  // namespace vardex

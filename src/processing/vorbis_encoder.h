#pragma once

#include <vorbis/vorbisenc.h>

#include <memory>

#include "platform/sound_capture.h"
#include "processing/ogg_stream.h"

namespace vardex {

/// Turns sound (interleaved signed 16-bit samples) into a Vorbis stream.
class VorbisEncoder {
public:
    /// Quality 0 to 1. Puts the headers into the stream, which outlives the encoder. Null when the
    /// library refuses the format.
    static std::unique_ptr<VorbisEncoder> open(const SoundFormat& format, double quality,
                                               OggStream& out);
    ~VorbisEncoder();
    VorbisEncoder(const VorbisEncoder&) = delete;
    VorbisEncoder& operator=(const VorbisEncoder&) = delete;

    void write(const ByteString& samples);
    /// Ends the stream; nothing may follow.
    void finish();

private:
    VorbisEncoder(int channels, OggStream& out);
    void putPackets();

    const int channels_;
    OggStream& out_;
    vorbis_info info_{};
    vorbis_dsp_state state_{};
    vorbis_block block_{};
};

}  // namespace vardex

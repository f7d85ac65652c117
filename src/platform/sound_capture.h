#pragma once

#include <memory>

#include "runtime/text.h"

namespace vardex {

struct SoundFormat {
    int channels = 1;
    int sampleRate = 22050;
    int bytesPerSample = 2;
    bool operator==(const SoundFormat&) const = default;
};

/// One open sound input.
struct SoundStream {
    virtual ~SoundStream() = default;
    /// What has come since the last call, at most `most` bytes; never waits.
    virtual ByteString read(int most) = 0;
    virtual bool isAlive() const = 0;
};

/// The computer's sound inputs: the only list of them.
struct SoundCapture {
    virtual ~SoundCapture() = default;
    virtual StringList deviceDescriptions() = 0;
    /// Null for a name that is not in the list, and for a device that does not open.
    virtual std::unique_ptr<SoundStream> open(const String& description,
                                              const SoundFormat& format) = 0;
};

/// One for the whole program: a microphone opens only once, and all who want it share it.
std::shared_ptr<SoundCapture> soundCapture();

}  // namespace vardex

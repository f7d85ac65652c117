#include "processing/sound_input.h"

namespace vardex {

bool SoundInput::start(const String& description, const SoundFormat& format) {
    stop();
    description_ = description;
    format_ = format;
    if (inputs_ && !description.isEmpty() && inputs_->deviceDescriptions().contains(description))
        stream_ = inputs_->open(description, format);
    return stream_ != nullptr;
}

ByteString SoundInput::read() {
    const int second = format_.channels * format_.sampleRate * format_.bytesPerSample;
    ByteString sound;
    while (stream_) {
        const ByteString part = stream_->read(second);
        if (part.isEmpty()) break;
        sound += part;
    }
    return sound;
}

}  // namespace vardex

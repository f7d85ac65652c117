#pragma once

#include "platform/linux/gst_objects.h"
#include "platform/sound_capture.h"

namespace vardex {

/// Plays live sound. Without loudspeakers it does nothing.
class Speaker {
public:
    explicit Speaker(const SoundFormat& format);
    ~Speaker();
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void play(const ByteString& samples);

private:
    Gst::Object<GstElement> pipeline_, source_;
};

}  // namespace vardex

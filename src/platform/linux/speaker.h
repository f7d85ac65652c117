#pragma once

#include <stop_token>

#include "platform/linux/gst_objects.h"
#include "platform/sound_capture.h"

namespace vardex {

/// Plays live sound. Without loudspeakers it does nothing. Never waits for a sound server.
class Speaker {
public:
    explicit Speaker(const SoundFormat& format);
    ~Speaker() { end_.request_stop(); }
    Speaker(const Speaker&) = delete;
    Speaker& operator=(const Speaker&) = delete;

    void play(const ByteString& samples);

private:
    Gst::Object<GstElement> source_;
    std::stop_source end_;
};

}  // namespace vardex

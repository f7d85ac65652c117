#include "platform/linux/speaker.h"

#include <gst/app/gstappsrc.h>

namespace vardex {

Speaker::Speaker(const SoundFormat& format)
    : pipeline_(Gst::launch("appsrc name=source format=time is-live=true do-timestamp=true "
                            "leaky-type=downstream max-buffers=10 max-bytes=0 max-time=0 ! "
                            "audioconvert ! audioresample ! autoaudiosink")) {
    if (!pipeline_) return;
    source_ = Gst::find(pipeline_, "source");
    const Gst::Caps caps(gst_caps_new_simple(
        "audio/x-raw", "format", G_TYPE_STRING, format.bytesPerSample == 1 ? "U8" : "S16LE",
        "layout", G_TYPE_STRING, "interleaved", "rate", G_TYPE_INT, format.sampleRate, "channels",
        G_TYPE_INT, format.channels, nullptr));
    g_object_set(source_.get(), "caps", caps.get(), nullptr);
    gst_element_set_state(pipeline_.get(), GST_STATE_PLAYING);
}

Speaker::~Speaker() {
    if (pipeline_) gst_element_set_state(pipeline_.get(), GST_STATE_NULL);
}

void Speaker::play(const ByteString& samples) {
    if (source_ && !samples.isEmpty())
        gst_app_src_push_buffer(
            GST_APP_SRC(source_.get()),
            gst_buffer_new_memdup(samples.constData(), static_cast<gsize>(samples.size())));
}

}  // namespace vardex

#include "platform/linux/speaker.h"

#include <gst/app/gstappsrc.h>

#include "runtime/thread.h"

namespace vardex {

Speaker::Speaker(const SoundFormat& format) {
    Gst::Object<GstElement> pipeline = Gst::launch(
        "appsrc name=source format=time is-live=true do-timestamp=true "
        "leaky-type=downstream max-buffers=10 max-bytes=0 max-time=0 ! "
        "audioconvert ! audioresample ! autoaudiosink");
    if (!pipeline) return;
    source_ = Gst::find(pipeline, "source");
    const Gst::Caps caps(gst_caps_new_simple(
        "audio/x-raw", "format", G_TYPE_STRING, format.bytesPerSample == 1 ? "U8" : "S16LE",
        "layout", G_TYPE_STRING, "interleaved", "rate", G_TYPE_INT, format.sampleRate, "channels",
        G_TYPE_INT, format.channels, nullptr));
    g_object_set(source_.get(), "caps", caps.get(), nullptr);
    Background::runPerhapsForEver([pipeline = std::shared_ptr<GstElement>(std::move(pipeline)),
                                   end = end_](const StopToken& programEnds) {
        gst_element_set_state(pipeline.get(), GST_STATE_PLAYING);
        const std::stop_callback stopToo(programEnds, [&] { end.request_stop(); });
        while (pause(end.get_token(), std::chrono::hours(24))) {
        }
        gst_element_set_state(pipeline.get(), GST_STATE_NULL);
    });
}

void Speaker::play(const ByteString& samples) {
    if (source_ && !samples.isEmpty())
        gst_app_src_push_buffer(
            GST_APP_SRC(source_.get()),
            gst_buffer_new_memdup(samples.constData(), static_cast<gsize>(samples.size())));
}

}  // namespace vardex

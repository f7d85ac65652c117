#include "support/media_probe.h"

#include <gst/gst.h>

#include <atomic>

namespace vardex {

namespace {

struct Track {
    std::atomic<int> buffers{0};
    std::atomic<std::int64_t> endMs{0};

    static GstPadProbeReturn count(GstPad*, GstPadProbeInfo* info, gpointer self) {
        Track& track = *static_cast<Track*>(self);
        const GstBuffer* buffer = GST_PAD_PROBE_INFO_BUFFER(info);
        ++track.buffers;
        const GstClockTime length = GST_BUFFER_DURATION_IS_VALID(buffer) ? buffer->duration : 0;
        if (GST_BUFFER_PTS_IS_VALID(buffer))
            track.endMs = static_cast<std::int64_t>((buffer->pts + length) / GST_MSECOND);
        return GST_PAD_PROBE_OK;
    }
};

struct Tracks {
    GstElement* pipeline;
    Track video, sound;

    static void add(GstElement*, GstPad* pad, gpointer self) {
        Tracks& tracks = *static_cast<Tracks*>(self);
        GstCaps* caps = gst_pad_get_current_caps(pad);
        const bool video = gst_structure_has_name(gst_caps_get_structure(caps, 0), "video/x-raw");
        gst_caps_unref(caps);
        GstElement* sink = gst_element_factory_make("fakesink", nullptr);
        gst_bin_add(GST_BIN(tracks.pipeline), sink);
        GstPad* input = gst_element_get_static_pad(sink, "sink");
        gst_pad_add_probe(input, GST_PAD_PROBE_TYPE_BUFFER, Track::count,
                          video ? &tracks.video : &tracks.sound, nullptr);
        gst_pad_link(pad, input);
        gst_object_unref(input);
        gst_element_sync_state_with_parent(sink);
    }
};

}  // namespace

MediaProbe MediaProbe::of(const String& path) {
    gst_init(nullptr, nullptr);
    MediaProbe probe;
    GstElement* pipeline = gst_parse_launch("filesrc name=file ! decodebin name=decoder", nullptr);
    Tracks tracks{pipeline, {}, {}};
    GstElement* file = gst_bin_get_by_name(GST_BIN(pipeline), "file");
    GstElement* decoder = gst_bin_get_by_name(GST_BIN(pipeline), "decoder");
    g_object_set(file, "location", toByteString(path).constData(), nullptr);
    g_signal_connect(decoder, "pad-added", G_CALLBACK(Tracks::add), &tracks);

    gst_element_set_state(pipeline, GST_STATE_PLAYING);
    GstBus* bus = gst_element_get_bus(pipeline);
    GstMessage* end = gst_bus_timed_pop_filtered(
        bus, 20 * GST_SECOND, static_cast<GstMessageType>(GST_MESSAGE_EOS | GST_MESSAGE_ERROR));
    probe.playsToTheEnd = end && GST_MESSAGE_TYPE(end) == GST_MESSAGE_EOS;
    gint64 length = 0;
    if (gst_element_query_duration(pipeline, GST_FORMAT_TIME, &length))
        probe.lengthMs = length / GST_MSECOND;
    gst_element_set_state(pipeline, GST_STATE_NULL);
    probe.pictures = tracks.video.buffers;
    probe.picturesEndMs = tracks.video.endMs;
    probe.soundEndMs = tracks.sound.endMs;

    if (end) gst_message_unref(end);
    gst_object_unref(bus);
    gst_object_unref(file);
    gst_object_unref(decoder);
    gst_object_unref(pipeline);
    return probe;
}

}  // namespace vardex

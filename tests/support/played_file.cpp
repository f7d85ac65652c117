#include "support/played_file.h"

#include <gst/app/gstappsink.h>
#include <gst/gst.h>
#include <gst/video/video.h>

#include <QUrl>
#include <cstdlib>

#include "runtime/datetime.h"

namespace vardex {

namespace {

double secondsOf(GstClockTime time) { return static_cast<double>(time) / GST_SECOND; }

GstElement* makeSink(const char* caps) {
    GstElement* sink = gst_element_factory_make("appsink", nullptr);
    GstCaps* parsed = gst_caps_from_string(caps);
    g_object_set(sink, "caps", parsed, "sync", FALSE, "max-buffers", 50U, nullptr);
    gst_caps_unref(parsed);
    return sink;
}

void takePicture(GstSample* sample, PlayedFile& file) {
    GstVideoInfo info;
    GstVideoFrame frame;
    gst_video_info_from_caps(&info, gst_sample_get_caps(sample));
    if (!gst_video_frame_map(&frame, &info, gst_sample_get_buffer(sample), GST_MAP_READ)) return;
    file.width = info.width;
    file.height = info.height;
    double sum = 0;
    for (int y = 0; y < info.height; ++y) {
        const auto* row = static_cast<const guint8*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, 0)) +
                          y * GST_VIDEO_FRAME_PLANE_STRIDE(&frame, 0);
        for (int x = 0; x < info.width; ++x) sum += row[x];
    }
    const QImage picture(static_cast<const uchar*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, 0)),
                         info.width, info.height, GST_VIDEO_FRAME_PLANE_STRIDE(&frame, 0),
                         QImage::Format_Grayscale8);
    file.pictures.push_back(
        {secondsOf(GST_BUFFER_PTS(gst_sample_get_buffer(sample))), sum / info.width / info.height,
         picture.scaled(picture.size() / 16, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)});
    gst_video_frame_unmap(&frame);
}

void takeSound(GstSample* sample, PlayedFile& file) {
    constexpr int kRate = 22050, kLoud = 3000;
    GstBuffer* buffer = gst_sample_get_buffer(sample);
    GstMapInfo map;
    if (!gst_buffer_map(buffer, &map, GST_MAP_READ)) return;
    const double begin = secondsOf(GST_BUFFER_PTS(buffer));
    const auto* samples = reinterpret_cast<const gint16*>(map.data);
    static thread_local double lastLoud;
    if (!file.hasSound) lastLoud = -10;
    file.hasSound = true;
    for (gsize i = 0; i < map.size / 2; ++i) {
        if (std::abs(samples[i]) < kLoud) continue;
        const double now = begin + static_cast<double>(i) / kRate;
        if (now - lastLoud > 0.2) file.soundOnsets.push_back(now);
        lastLoud = now;
    }
    file.soundSeconds = begin + static_cast<double>(map.size / 2) / kRate;
    gst_buffer_unmap(buffer, &map);
}

template <class Take>
bool pull(GstElement* sink, PlayedFile& file, Take take) {
    GstSample* sample = gst_app_sink_try_pull_sample(GST_APP_SINK(sink), 0);
    if (!sample) return false;
    take(sample, file);
    gst_sample_unref(sample);
    return true;
}

}  // namespace

PlayedFile playFile(const String& path) {
    gst_init(nullptr, nullptr);
    PlayedFile file;
    GstElement* player = gst_element_factory_make("playbin", nullptr);
    GstElement* video = makeSink("video/x-raw,format=GRAY8");
    GstElement* sound = makeSink("audio/x-raw,format=S16LE,channels=1,rate=22050");
    g_object_set(player, "uri", QUrl::fromLocalFile(path).toEncoded().constData(), "video-sink",
                 video, "audio-sink", sound, nullptr);
    gst_element_set_state(player, GST_STATE_PLAYING);
    GstBus* bus = gst_element_get_bus(player);

    const std::int64_t deadline = tickMs() + 60'000;
    for (bool isOver = false; !isOver;) {
        while (pull(video, file, takePicture) || pull(sound, file, takeSound)) {
        }
        gint64 duration = 0;
        if (gst_element_query_duration(player, GST_FORMAT_TIME, &duration))
            file.durationSeconds = secondsOf(static_cast<GstClockTime>(duration));
        GstMessage* message = gst_bus_timed_pop_filtered(
            bus, GST_MSECOND, static_cast<GstMessageType>(GST_MESSAGE_ERROR | GST_MESSAGE_EOS));
        isOver = message || tickMs() > deadline;
        if (isOver && !message) file.error = u"it does not end"_s;
        if (!message) continue;
        if (GST_MESSAGE_TYPE(message) == GST_MESSAGE_ERROR) {
            GError* error = nullptr;
            gst_message_parse_error(message, &error, nullptr);
            file.error = String::fromUtf8(error->message);
            g_error_free(error);
        }
        gst_message_unref(message);
    }
    gst_element_set_state(player, GST_STATE_NULL);
    gst_object_unref(bus);
    gst_object_unref(player);
    return file;
}

}  // namespace vardex

#include "platform/linux/gst_objects.h"

#include <atomic>
#include <mutex>

#include "runtime/datetime.h"
#include "runtime/log.h"

namespace vardex::Gst {

static std::atomic<bool> isInitialised = false;

void init() {
    static std::once_flag once;
    std::call_once(once, [] {
        GError* error = nullptr;
        if (!gst_init_check(nullptr, nullptr, &error)) {
            writeLog(u"GStreamer does not start: %1"_s.arg(
                String::fromUtf8(error ? error->message : "")));
            g_clear_error(&error);
        }
        isInitialised = true;
    });
}

bool isReady() { return isInitialised; }

Object<GstElement> launch(const std::string& description) {
    init();
    GError* error = nullptr;
    Object<GstElement> pipeline(
        gst_parse_launch_full(description.c_str(), nullptr, GST_PARSE_FLAG_FATAL_ERRORS, &error));
    if (error) writeLog(u"GStreamer: %1"_s.arg(String::fromUtf8(error->message)));
    g_clear_error(&error);
    return pipeline;
}

Object<GstElement> find(const Object<GstElement>& pipeline, const char* name) {
    return Object<GstElement>(gst_bin_get_by_name(GST_BIN(pipeline.get()), name));
}

String errorText(GstMessage* message) {
    GError* error = nullptr;
    gst_message_parse_error(message, &error, nullptr);
    const String text = String::fromUtf8(error ? error->message : "");
    g_clear_error(&error);
    return text;
}

GstClockTime now() {
    return static_cast<GstClockTime>(
        std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count());
}

}  // namespace vardex::Gst

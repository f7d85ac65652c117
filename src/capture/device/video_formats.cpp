#include "capture/device/video_formats.h"

#include <algorithm>

#include "texts/device_texts.h"

namespace vardex {

namespace {

std::int64_t picturesPerSecond(const VideoFormat& format) {
    return format.frameTime > 0 ? 10'000'000 / format.frameTime : 0;
}

constexpr std::uint32_t code(const char (&text)[5]) {
    std::uint32_t value = 0;
    for (int i = 3; i >= 0; --i) value = value << 8 | static_cast<unsigned char>(text[i]);
    return value;
}

struct FormatName {
    std::uint32_t fourcc;
    const char* name;
};
constexpr FormatName kNames[] = {
    {code("BGR3"), "RGB24"},  {code("RGB3"), "RGB24"}, {code("RGBO"), "RGB555"},
    {code("RGBP"), "RGB565"}, {code("BGR4"), "RGB32"}, {code("XR24"), "RGB32"},
    {code("YU12"), "IYUV"},   {code("411P"), "Y41P"},  {code("YVU9"), "YVU9"},
    {code("YVYU"), "YVYU"},   {code("YUYV"), "YUY2"},  {code("UYVY"), "UYVY"},
    {code("YV12"), "YV12"},   {code("MJPG"), "MJPG"},  {code("JPEG"), "JPEG"},
    {code("NV12"), "NV12"},   {code("NV21"), "NV21"},  {code("422P"), "YUV422"},
    {code("YUV9"), "YUV9"},   {code("GREY"), "Y8"}};

String nameOf(std::uint32_t fourcc) {
    for (const FormatName& entry : kNames)
        if (entry.fourcc == fourcc) return String::fromLatin1(entry.name);
    return DeviceTexts::unknownFormat;
}

}  // namespace

std::vector<VideoFormat> VideoFormats::bestFirst(std::vector<VideoFormat> formats) {
    const auto best = std::ranges::max_element(formats, {}, [](const VideoFormat& format) {
        return std::pair(std::int64_t{format.width} * format.height, picturesPerSecond(format));
    });
    if (best != formats.end()) std::rotate(formats.begin(), best, best + 1);
    return formats;
}

std::optional<VideoFormat> VideoFormats::at(const std::vector<VideoFormat>& formats, int index) {
    if (index < 0 || index >= static_cast<int>(formats.size())) return std::nullopt;
    return formats[static_cast<std::size_t>(index)];
}

std::optional<VideoFormat> VideoFormats::lighter(const std::vector<VideoFormat>& formats,
                                                 const std::optional<VideoFormat>& format) {
    if (formats.empty()) return format;
    const VideoFormat current = format.value_or(formats.front());
    const auto value = [](const VideoFormat& each) {
        return std::pair(std::int64_t{each.width} * each.height, picturesPerSecond(each));
    };
    const auto load = [&value](const VideoFormat& each) {
        const auto [pixels, rate] = value(each);
        const bool isPacked = each.fourcc == code("MJPG") || each.fourcc == code("JPEG");
        return pixels * (rate > 0 ? rate : 30) * (isPacked ? 1 : 8);
    };
    std::optional<VideoFormat> best;
    for (const VideoFormat& each : formats)
        if (load(each) * 2 <= load(current) && (!best || value(each) > value(*best))) best = each;
    return best ? best : current;
}

StringList VideoFormats::describe(const std::vector<VideoFormat>& formats) {
    StringList lines;
    for (const VideoFormat& format : formats) {
        String line = DeviceTexts::format(nameOf(format.fourcc), String::number(format.width),
                                          String::number(format.height));
        if (const std::int64_t rate = picturesPerSecond(format); rate > 0)
            line = DeviceTexts::formatWithRate(line, String::number(rate));
        lines.append(lines.isEmpty() ? DeviceTexts::preferredFormat(line) : line);
    }
    return lines;
}

std::vector<VideoFormat> VideoFormatCache::ask(const String& deviceName, DeviceControls& device) {
    std::vector<VideoFormat> formats = VideoFormats::bestFirst(device.formats());
    const std::lock_guard guard(mutex_);
    formats_[deviceName] = formats;
    return formats;
}

std::vector<VideoFormat> VideoFormatCache::formats(const String& deviceName,
                                                   DeviceControls& device) {
    const std::vector<VideoFormat> formats = known(deviceName);
    return formats.empty() ? ask(deviceName, device) : formats;
}

std::vector<VideoFormat> VideoFormatCache::known(const String& deviceName) const {
    const std::lock_guard guard(mutex_);
    const auto found = formats_.find(deviceName);
    return found == formats_.end() ? std::vector<VideoFormat>() : found->second;
}

void VideoFormatCache::forget(const String& deviceName) {
    const std::lock_guard guard(mutex_);
    formats_.erase(deviceName);
}

VideoFormatCache& VideoFormatCache::shared() {
    static VideoFormatCache& cache = *new VideoFormatCache;  // abandoned calls may outlive main()
    return cache;
}

}  // namespace vardex

#include "webserver/web_pictures.h"

#include <algorithm>

#include "frame/jpeg.h"
#include "webserver/live_stream.h"

namespace vardex {

std::optional<QSize> scaledSize(int size, const QSize& picture) {
    if (size == 0 || size == 100 || picture.isEmpty()) return {};
    if (size > 0) {
        const int percent = std::min(size, 100);
        return QSize(picture.width() * percent / 100, picture.height() * percent / 100);
    }
    const double factor =
        std::min({1.0, -double(size) / picture.width(), -double(size) / picture.height()});
    return QSize(std::max(int(picture.width() * factor), 1),
                 std::max(int(picture.height() * factor), 1));
}

ByteString encodePicture(const VideoFrame& frame, const WebPictureLook& look) {
    const QSize own(frame.width(), frame.height());
    const QSize wanted = scaledSize(look.size, own).value_or(own);
    // Encoding a camera's own picture again at full quality would only make it larger.
    if (wanted == own && look.quality == 100 && !frame.picture->jpeg().isEmpty())
        return frame.picture->jpeg();
    if (wanted.isEmpty()) return {};
    const QImage image = frame.image(wanted);
    return Jpeg::encode(wanted == image.size()
                            ? image
                            : image.scaled(wanted, Qt::IgnoreAspectRatio, Qt::SmoothTransformation),
                        look.quality);
}

ByteString SharedPictures::get(std::uint32_t sourceId, const VideoFrame& frame,
                               const WebPictureLook& look, Form form) {
    std::promise<ByteString> promise;
    std::shared_future<ByteString> bytes;
    bool isMine = false;
    {
        const std::lock_guard guard(mutex_);
        const std::int64_t now = tickMs();
        dropUnused(now);
        Entry& entry = entries_[{sourceId, look, form}];
        isMine = entry.tickCount < frame.tickCount;
        if (isMine) entry = {frame.tickCount, promise.get_future().share(), now};
        entry.lastUse = now;
        bytes = entry.bytes;
    }
    if (isMine) {
        promise.set_value(form == Form::Picture
                              ? encodePicture(frame, look)
                              : LiveStream::part(get(sourceId, frame, look, Form::Picture),
                                                 form == Form::Base64StreamPart));
    }
    return bytes.get();
}

void SharedPictures::dropUnused(std::int64_t now) {
    constexpr std::int64_t kKeptMs = 10'000;
    std::erase_if(entries_, [&](const auto& each) { return each.second.lastUse < now - kKeptMs; });
}

}  // namespace vardex

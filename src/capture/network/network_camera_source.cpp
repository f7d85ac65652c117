#include "capture/network/network_camera_source.h"

#include <algorithm>

namespace vardex {
namespace {

/// How often a stream gives a picture while nobody looks.
constexpr Milliseconds kShortest{50};
/// Pictures further apart than this are not worth a connection that stays.
constexpr Milliseconds kLongest{1000};

}  // namespace

bool isCameraUrl(const String& text) {
    const Url url(text);
    return url.isWeb() && !url.host().isEmpty() && !url.directory().isEmpty();
}

PicturePtr NetworkCameraSource::grab(const StopToken& interrupt) {
    const String url = cameraUrl();
    if (!isCameraUrl(url)) return nullptr;
    for (;;) {
        PicturePtr picture = connection_.nextPicture(url, interrupt);
        if (!picture || !connection_.isStreaming() || isDue()) return picture;
    }
}

/// A stream is read as fast as it comes, and what is too early is dropped: left unread, the
/// pictures would pile up on their way and be shown later and later.
bool NetworkCameraSource::isDue() {
    const Milliseconds length = previewUsers() > 0 ? interval() : std::max(interval(), kShortest);
    pace_.setLength(length.count());
    return pace_.take(tickMs());
}

void NetworkCameraSource::captureStep() {
    const VideoFrame frame = grabFrame();
    if (!frame.isValid()) return waitNext(intervalWithoutPicture());
    deliverFrame(frame);
    publishFrame(frame);
    if (interval() > kLongest) connection_.close();
    waitNext(connection_.isStreaming() ? Milliseconds(0) : interval());
}

Milliseconds NetworkCameraSource::intervalWithoutPicture() const {
    return connection_.isAnswering() ? interval() : std::max(interval(), Milliseconds(1000));
}

PicturePtr FoundCameraSource::grab(const StopToken& interrupt) {
    disconnect();
    return ModelCameraSource::grab(interrupt);
}

}  // namespace vardex

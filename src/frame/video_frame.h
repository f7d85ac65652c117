#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "frame/motion_event.h"
#include "frame/picture.h"

namespace vardex {

/// A picture on its way from a source to processors, destinations, previews and the web server,
/// with what is known about it. Copying a frame shares its picture.
///
/// A frame has no lock: whoever owns it guards it.
struct VideoFrame {
    PicturePtr picture;

    DateTime captureTime = DateTime::now();
    std::int64_t tickCount = tickMs();  ///< when it was grabbed
    double framesPerSecond = 0;         ///< what the source aims at
    String sourceName;

    /// Whom the frame is addressed to: processors on the way from the source, actions behind a
    /// processor; and what it tells each of them about motion.
    std::vector<std::uint32_t> targetIds;
    std::map<std::uint32_t, MotionEvent> events;

    /// 1: no picture, but the news that the sender has stopped.
    int control = 0;

    static VideoFrame controlFrame();

    bool isValid() const { return picture != nullptr; }
    int width() const { return picture ? picture->width() : 0; }
    int height() const { return picture ? picture->height() : 0; }
    /// The pixels, decoded if need be; null without a picture.
    QImage image() const { return picture ? picture->image() : QImage(); }
    void setImage(const QImage& image) { picture = Picture::fromImage(image); }

    /// A later event replaces an earlier one for the same target.
    void putEvent(std::uint32_t targetId, const MotionEvent& event) { events[targetId] = event; }
    /// An empty event when there is none for the target.
    MotionEvent eventFor(std::uint32_t targetId) const;
};

}  // namespace vardex

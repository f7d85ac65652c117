#include "frame/video_frame.h"

namespace vardex {

VideoFrame VideoFrame::controlFrame() {
    VideoFrame frame;
    frame.control = 1;
    return frame;
}

MotionEvent VideoFrame::eventFor(std::uint32_t targetId) const {
    const auto found = events.find(targetId);
    return found == events.end() ? MotionEvent() : found->second;
}

}  // namespace vardex

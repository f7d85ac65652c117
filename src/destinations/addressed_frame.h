#pragma once

#include "frame/motion_event.h"
#include "frame/video_frame.h"

namespace vardex {

/// A frame for one destination, with its motion event.
struct AddressedFrame : VideoFrame {
    MotionEvent motion;
};

}  // namespace vardex

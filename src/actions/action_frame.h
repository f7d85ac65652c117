#pragma once

#include "frame/motion_event.h"
#include "frame/video_frame.h"

namespace vardex {

/// A frame as one destination gets it: with what it hears about motion.
struct ActionFrame : VideoFrame {
    MotionEvent motion;
};

}  // namespace vardex

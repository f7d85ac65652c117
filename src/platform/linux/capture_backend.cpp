#include "platform/capture_backend.h"

#include "platform/linux/gst_capture_backend.h"

namespace vardex {

std::unique_ptr<CaptureBackend> makeCaptureBackend() {
    return std::make_unique<GstCaptureBackend>(makeSoundCapture());
}

}  // namespace vardex

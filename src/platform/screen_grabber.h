#pragma once

#include <QImage>
#include <memory>

namespace vardex {

/// Takes pictures of the primary screen, on any thread.
struct ScreenGrabber {
    virtual ~ScreenGrabber() = default;
    /// Null without a screen.
    virtual QImage grab() = 0;
};

std::unique_ptr<ScreenGrabber> makeScreenGrabber();

}  // namespace vardex

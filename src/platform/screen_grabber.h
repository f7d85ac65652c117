#pragma once

#include <memory>

#include "frame/picture.h"
#include "runtime/thread.h"

namespace vardex {

/// The screen, watched for as long as somebody holds this. On any thread.
struct ScreenView {
    virtual ~ScreenView() = default;
    /// The screen as it is; null when there is none. Waits for the first picture.
    virtual PicturePtr grab(const StopToken& stop) = 0;
    /// Whoever sits there was asked, and said no.
    virtual bool isRefused() const { return false; }
};

/// The primary screen of the desktop on which the program runs.
struct ScreenGrabber {
    virtual ~ScreenGrabber() = default;
    /// Whether it can be watched. Asks nobody for permission.
    virtual bool isThere() = 0;
    /// Where the desktop wants it, people are asked for permission now.
    virtual std::shared_ptr<ScreenView> watch() = 0;
};

std::unique_ptr<ScreenGrabber> makeScreenGrabber();

}  // namespace vardex

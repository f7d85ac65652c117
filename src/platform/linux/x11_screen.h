#pragma once

#include <QRect>
#include <vector>

#include "platform/screen_grabber.h"

namespace vardex {

/// An X server, and the file with the key to it. If empty, those that this process was given.
struct XDisplay {
    String name, keys;
};

struct XMonitor {
    QRect place;
    bool isPrimary = false;
};
/// The part of the screen that is shown: the primary monitor. If there is none, the whole screen,
/// or the first monitor if that would be too large for a picture.
QRect shownPart(const std::vector<XMonitor>& monitors, const QRect& screen);

class X11ScreenGrabber : public ScreenGrabber {
public:
    explicit X11ScreenGrabber(XDisplay display = {}) : display_(std::move(display)) {}
    bool isThere() override { return watch()->grab({}) != nullptr; }
    std::shared_ptr<ScreenView> watch() override;

private:
    const XDisplay display_;
};

}  // namespace vardex

#pragma once

#include <functional>
#include <memory>

#include "runtime/text.h"

namespace vardex {

/// The program's icon in the notification area of the desktop.
struct Tray {
    virtual ~Tray() = default;
    /// Whether the desktop has such an area; without one a hidden window would be lost.
    virtual bool isAvailable() const = 0;
    /// Appears as soon as the desktop is ready for it.
    virtual void show(const String& tip) = 0;
    virtual void hide() = 0;
    virtual bool isShown() const = 0;

    std::function<void()> onDoubleClick;
    std::function<void()> onRightClick;
};

std::unique_ptr<Tray> makeTray();

}  // namespace vardex

#pragma once

#include <QDBusConnection>
#include <functional>
#include <mutex>

#include "platform/screen_grabber.h"

namespace vardex {

/// The screen of a Wayland desktop, which shows it only to programs that people have allowed to see
/// it. The permission is remembered in the data folder.
class PortalScreenGrabber : public ScreenGrabber {
public:
    /// `connect` makes a connection to the session's bus that belongs to nobody else: the desktop
    /// shows the screen for as long as it lasts.
    using Connect = std::function<QDBusConnection(const String& name)>;
    explicit PortalScreenGrabber(Connect connect) : connect_(std::move(connect)) {}

    bool isThere() override;
    /// All who watch share one view, so that people are asked once.
    std::shared_ptr<ScreenView> watch() override;

private:
    const Connect connect_;
    std::mutex mutex_;
    std::weak_ptr<ScreenView> view_;
};

}  // namespace vardex

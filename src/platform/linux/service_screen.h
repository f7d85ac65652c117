#pragma once

#include "platform/linux/portal_screen.h"

namespace vardex {

/// Finds the desktop of a user who logs in after the program has started: the service manager knows
/// it then. Thread-safe.
class LaterDesktop {
public:
    explicit LaterDesktop(const OwnBus::Connect& connect)
        : connect_(connect), wayland_(std::make_shared<PortalScreenGrabber>(connect)) {}

    /// Null while nobody has logged in.
    std::shared_ptr<ScreenGrabber> find(const StopToken& stop) const;

private:
    const OwnBus::Connect connect_;
    const std::shared_ptr<ScreenGrabber> wayland_;  ///< asks the user only once for all views
};

/// The screen for the service, which may start with the computer and outlives each log-in.
class ServiceScreenGrabber : public ScreenGrabber {
public:
    /// `retry` is the pause until the desktop is looked for again.
    explicit ServiceScreenGrabber(const OwnBus::Connect& connect = OwnBus::ofSession,
                                  Milliseconds retry = std::chrono::seconds(10))
        : desktop_(std::make_shared<LaterDesktop>(connect)), retry_(retry) {}

    bool isThere() override {
        const auto found = desktop_->find({});
        return found && found->isThere();
    }
    std::shared_ptr<ScreenView> watch() override;

private:
    const std::shared_ptr<LaterDesktop> desktop_;
    const Milliseconds retry_;
};

}  // namespace vardex

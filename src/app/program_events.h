#pragma once

#include <memory>

#include "app/settings_document.h"
#include "app/user_interface.h"
#include "platform/power.h"
#include "runtime/events.h"

namespace vardex {

/// Reacts to what the workers report.
class ProgramEvents {
public:
    explicit ProgramEvents(std::shared_ptr<Power> power) : power_(std::move(power)) {}

    /// Handles everything that has come, in order.
    void drain(EventQueue& events, SettingsDocument& settings, UserInterface& userInterface);

private:
    void onDriverHang(SettingsDocument& settings, UserInterface& userInterface);

    const std::shared_ptr<Power> power_;
    bool refusalTold_ = false;
};

}  // namespace vardex

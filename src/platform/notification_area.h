#pragma once

namespace vardex {

/// Whether the desktop shows programs' icons in a notification area now. It may begin later, with
/// its panel.
bool hasNotificationArea();

}  // namespace vardex

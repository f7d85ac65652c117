#pragma once

#include <QIcon>

namespace vardex {

/// What the program looks like on the taskbar and in the notification area.
QIcon programIcon();

}  // namespace vardex

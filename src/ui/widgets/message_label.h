#pragma once

#include <QLabel>

#include "runtime/text.h"

namespace vardex {

/// Shows a text that says what has happened: as large as it needs, in lines of about equal length.
QLabel* messageLabel(const String& text);

}  // namespace vardex

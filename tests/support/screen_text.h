#pragma once

#include <QImage>

#include "runtime/text.h"

namespace vardex {

/// Where a text stands on a screen, in any colours, as the program's windows write it at the usual
/// font size. Empty when it is not there.
QRect findText(const QImage& screen, const String& text, const QRect& within);

}  // namespace vardex

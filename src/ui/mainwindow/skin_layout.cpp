#include "ui/mainwindow/skin_layout.h"

namespace vardex {

QColor parseColor(const String& text) {
    const StringList parts = splitString(text, QStringLiteral(","));
    if (parts.size() != 3) return Qt::black;
    const auto channel = [&](int i) { return static_cast<int>(toUnsigned(parts[i]) & 0xFF); };
    return {channel(0), channel(1), channel(2)};
}

}  // namespace vardex

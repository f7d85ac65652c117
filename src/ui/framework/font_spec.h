#pragma once

#include <QFont>
#include <QSize>

#include "runtime/text.h"

class QPainter;
class QRect;

namespace vardex {
inline namespace framework {

/// A font as controls that draw themselves describe it.
struct FontSpec {
    bool bold = false;
    bool italic = false;
    bool underline = false;
    String face;  ///< empty: the desktop's own, and with points its size too
    int size = 10;
    /// Points, or pixels from the top of the tallest character to the bottom of the deepest.
    enum class Unit { Points, CellPixels } unit = Unit::Points;

    QFont createFont() const;
    /// In one line or more, as Qt::Alignment and Qt::TextFlag say; in the painter's pen.
    void drawText(QPainter& painter, const QRect& place, int flags, const String& text) const;
    QSize measureText(const String& text) const;

    /// One line, in the middle; and at the right edge.
    static constexpr int centred = Qt::AlignCenter | Qt::TextSingleLine;
    static constexpr int right = Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine;
};

}  // namespace framework
}  // namespace vardex

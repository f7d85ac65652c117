#include "ui/framework/font_spec.h"

#include <QFontInfo>
#include <QFontMetricsF>
#include <QGuiApplication>
#include <QPainter>

namespace vardex {
inline namespace framework {

QFont FontSpec::createFont() const {
    QFont font = QGuiApplication::font();
    if (!face.isEmpty()) font.setFamily(face);
    font.setBold(bold);
    font.setItalic(italic);
    font.setUnderline(underline);
    if (unit == Unit::CellPixels) {
        // A font's own size is smaller than the cell that its characters stand in.
        font.setPixelSize(100);
        const double cellOfHundred = QFontMetricsF(font).height();
        font.setPixelSize(qMax(1, qRound(100 * size / cellOfHundred)));
    } else if (!face.isEmpty()) {
        font.setPointSize(qMax(1, size));
    }
    return font;
}

void FontSpec::drawText(QPainter& painter, const QRect& place, int flags,
                        const String& text) const {
    painter.save();
    painter.setFont(createFont());
    painter.drawText(place, flags, text);
    painter.restore();
}

QSize FontSpec::measureText(const String& text) const {
    const QFontMetrics metrics(createFont());
    return {metrics.horizontalAdvance(text), metrics.height()};
}

}  // namespace framework
}  // namespace vardex

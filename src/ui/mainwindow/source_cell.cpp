#include "ui/mainwindow/source_cell.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <QPainter>
#include <algorithm>

namespace vardex {

namespace {

/// Zones are outlined along the blocks in which motion is measured.
double snapped(int edge) { return (edge + 4) / 8 * 8; }

}  // namespace

void SourceCell::setFrame(const VideoFrame& frame, const QImage& image,
                          std::vector<RectText> firedZones) {
    image_ = image;
    scaled_ = {};
    time_ = textAfter(frame.captureTime.format(), QStringLiteral(" "));
    firedZones_ = std::move(firedZones);
}

QRect SourceCell::contentRect() const {
    const QRect title = titleRect();
    const int top = (title.isEmpty() ? place.y() + 2 : title.bottom() + 1) + 1;
    return QRect(QPoint(place.x() + 3, top), QPoint(place.right() - 3, place.bottom() - 3));
}

void SourceCell::draw(QPainter& painter, const CellLook& look) {
    painter.setPen(look.frame);
    painter.setBrush(look.body);
    painter.drawRect(place.adjusted(0, 0, -1, -1));
    if (hasPicture()) {
        drawPicture(painter);
    } else {
        const QRect content = contentRect();
        const QSize icon = look.noSignal.size();
        if (icon.width() < content.width() && icon.height() < content.height())
            look.noSignal.draw(painter,
                               content.center() - QPoint(icon.width() / 2, icon.height() / 2));
    }
    drawStatus(painter);
    drawTitle(painter, look);
    if (zoomed) return;
    painter.setPen(selected ? look.selectedTitleText : look.titleText);
    for (int i = 2; i < 9; i += 3)
        painter.drawLine(place.right() - i, place.bottom() - 2, place.right() - 2,
                         place.bottom() - i);
}

void SourceCell::drawPicture(QPainter& painter) {
    const QRect content = contentRect();
    if (content.isEmpty()) return;
    const double scale = std::min(double(content.width()) / image_.width(),
                                  double(content.height()) / image_.height());
    QRect shown(0, 0, static_cast<int>(image_.width() * scale),
                static_cast<int>(image_.height() * scale));
    shown.moveCenter(content.center());

    const double ratio = painter.device()->devicePixelRatioF();
    const QSize wanted = shown.size() * ratio;
    if (scaled_.size() != wanted && !wanted.isEmpty()) {
        scaled_ = QImage(wanted, QImage::Format_RGB32);
        QPainter scaling(&scaled_);
        scaling.setRenderHint(QPainter::SmoothPixmapTransform);
        scaling.drawImage(QRect(QPoint(), wanted), image_);
    }
    painter.drawImage(shown, scaled_);

    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(Qt::red, 1));
    for (const RectText& zone : firedZones_)
        painter.drawRect(QRectF(shown.x() + snapped(zone.left) * scale,
                                shown.y() + snapped(zone.top) * scale,
                                (snapped(zone.right) - snapped(zone.left)) * scale,
                                (snapped(zone.bottom) - snapped(zone.top)) * scale));
}

void SourceCell::drawStatus(QPainter& painter) const {
    if (statusText.isEmpty()) return;
    const QRect content = contentRect();
    const int height = QFontMetrics(QGuiApplication::font()).height() + 4;
    const QRect band(content.x() + 4, content.bottom() - 4 - height, content.width() - 12, height);
    if (band.width() <= 0) return;
    painter.fillRect(band, Qt::black);
    painter.setPen(QColor(0xF0, 0xC8, 0xC8));
    painter.drawText(band, Qt::AlignCenter | Qt::TextSingleLine,
                     painter.fontMetrics().elidedText(statusText, Qt::ElideRight, band.width()));
}

void SourceCell::drawTitle(QPainter& painter, const CellLook& look) const {
    const QRect title = titleRect();
    if (title.isEmpty()) return;
    painter.fillRect(title, selected ? look.selectedTitleBar : look.titleBar);
    painter.setPen(selected ? look.selectedTitleText : look.titleText);
    look.headerButton.draw(painter, headerButtonRect());

    QRect free = title.adjusted(headerButtonRect().right() - title.x() + 4, 0, -4, 0);
    if (scheduled) {
        const QSize icon = look.scheduled.size();
        free.setRight(free.right() - icon.width() - 3);
        look.scheduled.draw(painter,
                            QPoint(free.right() + 3, title.center().y() - icon.height() / 2 + 1));
    }
    // The time gives way to a long name.
    const QFontMetrics metrics = painter.fontMetrics();
    const int timeWidth = time_.isEmpty() ? 0 : metrics.horizontalAdvance(time_) + 8;
    if (metrics.horizontalAdvance(caption) + timeWidth <= free.width()) {
        painter.drawText(free, Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine, time_);
        free.setRight(free.right() - timeWidth);
    }
    painter.drawText(free, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                     metrics.elidedText(caption, Qt::ElideRight, free.width()));
}

}  // namespace vardex

#include "ui/livepicture/turned_preview.h"

#include <QPainter>

#include "capture/picture_processing.h"

namespace vardex {

void TurnedPreview::setTurn(int degrees, int percent) {
    degrees_ = degrees;
    percent_ = percent == 0 ? 100 : percent;
    update();
}

QSize TurnedPreview::shownSize() const {
    return turnedSize(image().size(), degrees_, percent_ * 0.01);
}

void TurnedPreview::drawPicture(QPainter& painter, const QRect& place) {
    if (degrees_ == 0) return LivePreview::drawPicture(painter, place);
    const QSizeF size = image().size();
    const double scale = place.width() * percent_ * 0.01 / shownSize().width();
    painter.save();
    painter.setClipRect(place);
    painter.fillRect(place, Qt::black);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.translate(QRectF(place).center());
    painter.rotate(-degrees_);
    painter.scale(scale, scale);
    painter.drawImage(QPointF(-size.width() / 2, -size.height() / 2), image());
    painter.restore();
}

}  // namespace vardex

#include "ui/mainwindow/program_icon.h"

#include <QPainter>
#include <QPainterPath>

namespace vardex {

namespace {

/// An eye that is also a lens, on a dark ground, so that it stands out on any desktop.
QPixmap drawIcon(int side) {
    QPixmap picture(side, side);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(side / 24.0, side / 24.0);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0x23, 0x27, 0x2e));
    painter.drawRoundedRect(QRectF(0, 0, 24, 24), 5, 5);

    QPainterPath lid(QPointF(2.5, 12));
    lid.quadTo(12, 0.5, 21.5, 12);
    lid.quadTo(12, 23.5, 2.5, 12);
    painter.setBrush(Qt::white);
    painter.drawPath(lid);
    painter.setBrush(QColor(0x3d, 0x8b, 0xfd));
    painter.drawEllipse(QPointF(12, 12), 4.6, 4.6);
    painter.setBrush(QColor(0x17, 0x1a, 0x1f));
    painter.drawEllipse(QPointF(12, 12), 2, 2);
    return picture;
}

}  // namespace

QIcon programIcon() {
    QIcon icon;
    for (const int side : {16, 22, 24, 32, 48, 64, 128}) icon.addPixmap(drawIcon(side));
    return icon;
}

}  // namespace vardex

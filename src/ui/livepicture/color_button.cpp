#include "ui/livepicture/color_button.h"

#include <QColorDialog>
#include <QPainter>

namespace vardex {

ColorButton::ColorButton() {
    setAutoDefault(false);
    connect(this, &QPushButton::clicked, this, [this] {
        const QColor chosen =
            QColorDialog::getColor(color_, this, {}, QColorDialog::DontUseNativeDialog);
        if (!chosen.isValid() || chosen == color_) return;
        setColor(chosen);
        if (onChosen) onChosen();
    });
}

void ColorButton::setColor(const QColor& color) {
    color_ = color;
    update();
}

void ColorButton::paintEvent(QPaintEvent* event) {
    QPushButton::paintEvent(event);
    const int margin = fontMetrics().height() / 3;
    QPainter painter(this);
    painter.setOpacity(isEnabled() ? 1 : 0.3);
    painter.setPen(palette().color(QPalette::Dark));
    painter.setBrush(color_);
    painter.drawRect(rect().adjusted(margin, margin, -margin - 1, -margin - 1));
}

}  // namespace vardex

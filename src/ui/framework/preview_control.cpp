#include "ui/framework/preview_control.h"

#include <qdrawutil.h>
#include <QPainter>

namespace vardex {
inline namespace framework {

namespace {
constexpr int kMargin = 2;
}

void PreviewControl::drawImage(const QImage& image) {
    if (image.isNull() || !isValid()) return;
    image_ = image;
    redraw();
    blit();
}

void PreviewControl::clear() {
    image_ = {};
    redraw();
}

void PreviewControl::redraw() {
    if (!isValid()) return;
    const QPalette palette = widget()->palette();
    QPainter painter(&buffer());
    painter.fillRect(clientRect(), palette.window());
    qDrawShadePanel(&painter, clientRect(), palette, true);
    if (image_.isNull()) return;
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(fitRect(image_.width(), image_.height()), image_);
}

QRect PreviewControl::fitRect(int width, int height) {
    const QRect room = clientRect().adjusted(kMargin, kMargin, -kMargin, -kMargin);
    if (width <= 0 || height <= 0 || room.width() <= 0 || room.height() <= 0) return fitted_;
    const double scale =
        qMin(1.0, qMin(double(room.width()) / width, double(room.height()) / height));
    const QSize size(static_cast<int>(width * scale), static_cast<int>(height * scale));
    fitted_ = QRect(QPoint((clientRect().width() - size.width()) / 2,
                           (clientRect().height() - size.height()) / 2),
                    size);
    return fitted_;
}

}  // namespace framework
}  // namespace vardex

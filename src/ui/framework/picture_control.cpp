#include "ui/framework/picture_control.h"

#include <QPainter>

namespace vardex {
inline namespace framework {

void PictureControl::setPicture(HeaderPicture picture) {
    header_ = picture;
    image_ = {};
    invalidate();
}

void PictureControl::setImage(const QImage& image) {
    if (image.isNull()) return;
    image_ = image;
    invalidate();
}

void PictureControl::setImage(const ByteString& bytes) { setImage(QImage::fromData(bytes)); }

bool PictureControl::onPaint(QPainter& painter) {
    const QRect place(QPoint(), size());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    image_.isNull() ? drawHeaderPicture(painter, place, header_) : painter.drawImage(place, image_);
    return true;
}

}  // namespace framework
}  // namespace vardex

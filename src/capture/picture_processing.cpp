#include "capture/picture_processing.h"

#include <QPainter>

#include "frame/marks.h"
#include "frame/turned_picture.h"

namespace vardex {

namespace {

QSize scaledSize(const QSize& picture, double scale) {
    return {static_cast<int>(picture.width() * scale + 0.5),
            static_cast<int>(picture.height() * scale + 0.5)};
}

}  // namespace

void processFramePicture(VideoFrame& frame, const ImageSettings& settings) {
    const int degrees = settings.rotation();
    const int percent = settings.scale() == 0 ? 100 : settings.scale();
    const std::vector<MarkSettings> marks = settings.marks();
    const bool transforms = degrees != 0 || percent != 100;
    if (!frame.isValid() || (!transforms && marks.empty())) return;

    QImage image = frame.picture->image();
    if (transforms && !image.isNull()) {
        // A picture that would become too large keeps its size.
        double scale = percent * 0.01;
        QImage turned = turnPicture(image, degrees, scale);
        if (turned.isNull() && degrees != 0) turned = turnPicture(image, degrees, scale = 1);
        if (turned.isNull() && marks.empty()) return;
        if (!turned.isNull() && degrees != 0)
            frame.turned = {scaledSize(image.size(), scale), degrees};
        if (!turned.isNull()) image = turned;
    }
    frame.setImage(image);
    if (marks.empty() || !frame.isValid()) return;
    frame.beforeMarks = frame.picture;
    drawMarks(image, marks, frame.captureTime);
    frame.setImage(image);
}

QSize turnedSize(const QSize& picture, int degrees, double scale) {
    return turnedSize({scaledSize(picture, scale), degrees});
}

QImage turnPicture(const QImage& image, int degrees, double scale) {
    if (image.isNull()) return {};
    const auto [width, height] = scaledSize(image.size(), scale);
    const QSize size = turnedSize(image.size(), degrees, scale);
    if (size.isEmpty() || !Picture::isTaken(size)) return {};

    const QImage scaled =
        QSize(width, height) == image.size()
            ? image
            : image.scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    if (degrees % 90 == 0) {  // exact pixels; the size above may lack the last row and column
        const QImage turned = scaled.transformed(QTransform().rotate(-degrees));
        return turned.size() == size ? turned : turned.copy(QRect(QPoint(), size));
    }
    QImage turned(size, QImage::Format_RGB32);
    turned.fill(Qt::black);
    QPainter painter(&turned);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.translate(size.width() / 2.0, size.height() / 2.0);
    painter.rotate(-degrees);
    painter.drawImage(QPointF(-width / 2.0, -height / 2.0), scaled);
    return turned;
}

}  // namespace vardex

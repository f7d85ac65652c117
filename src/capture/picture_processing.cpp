#include "capture/picture_processing.h"

#include <QPainter>
#include <algorithm>
#include <array>
#include <cmath>

#include "frame/marks.h"

namespace vardex {

namespace {

/// The size of the box around a turned picture, from its corners rounded to whole pixels. Stored
/// motion zones rely on these sizes, so they stay as they are: a quarter turn loses a pixel.
QSize sizeAround(const QSize& picture, int degrees) {
    if (degrees == 0) return picture;
    const int width = picture.width(), height = picture.height();
    constexpr double kRadiansPerDegree = 3.1415 / 180;
    const double cosine = std::cos(degrees * kRadiansPerDegree);
    const double sine = std::sin(degrees * kRadiansPerDegree);
    std::array<int, 4> x{}, y{};
    for (std::size_t corner = 0; corner < 4; ++corner) {
        const int fromX = corner % 2 == 0 ? -(width / 2) : width - width / 2;
        const int fromY = corner < 2 ? -(height / 2) : height - height / 2;
        x[corner] = static_cast<int>(cosine * fromX - sine * fromY + 0.5);
        y[corner] = static_cast<int>(sine * fromX + cosine * fromY + 0.5);
    }
    const auto [left, right] = std::minmax_element(x.begin(), x.end());
    const auto [bottom, top] = std::minmax_element(y.begin(), y.end());
    return {*right - *left, *top - *bottom};
}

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

    QImage image = frame.image();
    if (transforms && !image.isNull()) {
        const QImage turned = turnPicture(image, degrees, percent * 0.01);
        if (turned.isNull()) return;
        image = turned;
    }
    frame.setImage(image);
    if (marks.empty() || !frame.isValid()) return;
    frame.beforeMarks = frame.picture;
    drawMarks(image, marks, frame.captureTime);
    frame.setImage(image);
}

QSize turnedSize(const QSize& picture, int degrees, double scale) {
    return sizeAround(scaledSize(picture, scale), degrees);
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

#include "frame/picture.h"

#include <QBuffer>
#include <QImageReader>
#include <cstring>

#include "frame/jpeg.h"

namespace vardex {

namespace {

/// The means of blocks of 8 × 8 pixels; blocks that the edge cuts count the pixels they have.
QImage blockMeans(const QImage& image) {
    QImage means((image.width() + 7) / 8, (image.height() + 7) / 8, QImage::Format_BGR888);
    for (int row = 0; row < means.height(); ++row) {
        const int rows = std::min(8, image.height() - row * 8);
        uchar* out = means.scanLine(row);
        for (int column = 0; column < means.width(); ++column) {
            const int columns = std::min(8, image.width() - column * 8);
            int sums[3] = {0, 0, 0};
            for (int y = 0; y < rows; ++y) {
                const uchar* in = image.constScanLine(row * 8 + y) + column * 24;
                for (int x = 0; x < columns * 3; x += 3)
                    for (int channel = 0; channel < 3; ++channel) sums[channel] += in[x + channel];
            }
            for (const int sum : sums)
                *out++ = static_cast<uchar>((sum + rows * columns / 2) / (rows * columns));
        }
    }
    return means;
}

}  // namespace

bool Picture::isTaken(const QSize& size) {
    return !size.isEmpty() && size.width() * std::int64_t{3} < kMostRowBytes &&
           size.height() <= kMostRows;
}

PicturePtr Picture::fromJpeg(const ByteString& jpeg) {
    const QSize size = Jpeg::size(jpeg);
    if (!isTaken(size)) return nullptr;
    const std::shared_ptr<Picture> picture(new Picture);
    picture->width_ = size.width();
    picture->height_ = size.height();
    picture->jpeg_ = jpeg;
    return picture;
}

PicturePtr Picture::fromFileBytes(const ByteString& bytes) {
    if (const PicturePtr picture = fromJpeg(bytes)) return picture;
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    if (size.isValid() && !isTaken(size)) return nullptr;
    return fromImage(reader.read());
}

PicturePtr Picture::fromImage(const QImage& image) {
    if (!isTaken(image.size())) return nullptr;
    const std::shared_ptr<Picture> picture(new Picture);
    picture->image_ = image.convertToFormat(QImage::Format_BGR888);
    picture->width_ = image.width();
    picture->height_ = image.height();
    picture->decoded_ = true;
    return picture;
}

PicturePtr Picture::fromPixels(const uchar* pixels, int width, int height, int stride, Rows rows) {
    if (!pixels || !isTaken({width, height}) || stride < width * 3) return nullptr;
    QImage image(width, height, QImage::Format_BGR888);
    for (int row = 0; row < height; ++row) {
        const int from = rows == Rows::TopFirst ? row : height - 1 - row;
        std::memcpy(image.scanLine(row), pixels + std::size_t(from) * stride,
                    std::size_t(width) * 3);
    }
    return fromImage(image);
}

QImage Picture::image() const {
    const std::lock_guard guard(decoding_);
    if (image_.isNull() && !broken_) {
        image_ = Jpeg::decode(jpeg_);
        broken_ = image_.isNull();
        decoded_ = !broken_;
    }
    return image_;
}

QImage Picture::eighth() const {
    const std::lock_guard guard(decoding_);
    if (eighth_.isNull() && !broken_) {
        eighth_ = image_.isNull() ? Jpeg::decode(jpeg_, 8) : blockMeans(image_);
        broken_ = eighth_.isNull();
    }
    return eighth_;
}

}  // namespace vardex

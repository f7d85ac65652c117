#include "processing/ycbcr_planes.h"

#include <algorithm>

namespace vardex {

namespace {

int roundedUp(int size) { return (size + 15) / 16 * 16; }

/// Where a pixel of the wider row lies in the narrower one, in 1/256 pixels; ends fall on ends.
struct Position {
    int first, second, part;
    Position(int index, int to, int from) {
        const int place =
            to < 2 ? 0 : static_cast<int>(std::int64_t{index} * (from - 1) * 256 / (to - 1));
        first = place / 256;
        second = std::min(first + 1, from - 1);
        part = place % 256;
    }
};

uchar between(uchar a, uchar b, int part) {
    return static_cast<uchar>((a * (256 - part) + b * part) >> 8);
}

}  // namespace

YcbcrPlanes::YcbcrPlanes(int pictureWidth, int pictureHeight) {
    const int width = roundedUp(pictureWidth), height = roundedUp(pictureHeight);
    const auto make = [](int w, int h, uchar value) {
        return Plane{
            w, h,
            std::vector<uchar>(static_cast<std::size_t>(w) * static_cast<std::size_t>(h), value)};
    };
    y_ = make(width, height, 16);
    cb_ = make(width / 2, height / 2, 128);
    cr_ = cb_;
}

void YcbcrPlanes::set(const QImage& picture) {
    const QImage pixels = picture.convertToFormat(QImage::Format_BGR888);
    for (int row = 0; row < y_.height; ++row) convertRow(scaledRow(pixels, row), row);
}

const uchar* YcbcrPlanes::scaledRow(const QImage& picture, int row) {
    const uchar* pixels = picture.constScanLine(std::min(row, picture.height() - 1));
    if (picture.height() != y_.height) {
        const Position place(row, y_.height, picture.height());
        const uchar* first = picture.constScanLine(place.first);
        const uchar* second = picture.constScanLine(place.second);
        blended_.resize(static_cast<std::size_t>(picture.width()) * 3);
        for (std::size_t i = 0; i < blended_.size(); ++i)
            blended_[i] = between(first[i], second[i], place.part);
        pixels = blended_.data();
    }
    if (picture.width() != y_.width) {
        stretched_.resize(static_cast<std::size_t>(y_.width) * 3);
        for (int column = 0; column < y_.width; ++column) {
            const Position place(column, y_.width, picture.width());
            for (int channel = 0; channel < 3; ++channel)
                stretched_[static_cast<std::size_t>(column * 3 + channel)] =
                    between(pixels[place.first * 3 + channel], pixels[place.second * 3 + channel],
                            place.part);
        }
        pixels = stretched_.data();
    }
    return pixels;
}

/// ITU-R BT.601. The upper left pixel of each four gives them its colour.
void YcbcrPlanes::convertRow(const uchar* bgr, int row) {
    uchar* y =
        y_.pixels.data() + static_cast<std::size_t>(row) * static_cast<std::size_t>(y_.width);
    for (int x = 0; x < y_.width; ++x)
        y[x] = static_cast<uchar>(
            ((66 * bgr[x * 3 + 2] + 129 * bgr[x * 3 + 1] + 25 * bgr[x * 3] + 128) >> 8) + 16);
    if (row % 2 != 0) return;
    const std::size_t begin =
        static_cast<std::size_t>(row / 2) * static_cast<std::size_t>(cb_.width);
    uchar* cb = cb_.pixels.data() + begin;
    uchar* cr = cr_.pixels.data() + begin;
    for (int x = 0; x < cb_.width; ++x) {
        const int b = bgr[x * 6], g = bgr[x * 6 + 1], r = bgr[x * 6 + 2];
        cb[x] = static_cast<uchar>(((-38 * r - 74 * g + 112 * b + 128) >> 8) + 128);
        cr[x] = static_cast<uchar>(((112 * r - 94 * g - 18 * b + 128) >> 8) + 128);
    }
}

}  // namespace vardex

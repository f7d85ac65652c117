#pragma once

#include <QImage>
#include <vector>

namespace vardex {

/// A picture as video encoders want it: brightness, and two colour planes of half the size. Video
/// frames measure multiples of 16; a picture that does not is stretched to fill them.
class YcbcrPlanes {
public:
    /// Begins black.
    YcbcrPlanes(int pictureWidth, int pictureHeight);

    /// `picture` has the size given above.
    void set(const QImage& picture);

    struct Plane {
        int width = 0, height = 0;
        std::vector<uchar> pixels;  ///< without gaps between rows
    };
    const Plane& brightness() const { return y_; }
    const Plane& blue() const { return cb_; }
    const Plane& red() const { return cr_; }

private:
    const uchar* scaledRow(const QImage& picture, int row);
    void convertRow(const uchar* bgr, int row);

    Plane y_, cb_, cr_;
    std::vector<uchar> blended_, stretched_;
};

}  // namespace vardex

#pragma once

#include <QImage>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>

#include "runtime/text.h"

namespace vardex {

class Picture;
using PicturePtr = std::shared_ptr<const Picture>;

/// A picture that nobody changes any more, shared by everybody who handles it.
///
/// It holds JPEG bytes as a camera sent them, pixels, or both. The pixels are made when somebody
/// first asks for them, once, however many threads ask, and no more of them than are seen: a JPEG
/// gives a half, a quarter or an eighth of its size for much less. Never ask on the GUI thread for
/// pixels that are not there yet (isDecoded).
class Picture {
public:
    /// Widest row, in bytes, and the tallest picture that the program takes.
    static constexpr int kMostRowBytes = 16000;
    static constexpr int kMostRows = 16000;
    static bool isTaken(const QSize& size);

    /// Adds what the camera left out and others need. Null when the bytes do not begin like a JPEG
    /// picture of a size that the program takes.
    static PicturePtr fromJpeg(const ByteString& jpeg);
    /// A picture file of any format that the program reads; JPEG stays as it is until somebody
    /// needs the pixels. Null when it cannot be read or is too large.
    static PicturePtr fromFileBytes(const ByteString& bytes);
    /// Shares the pixels when the image is Format_BGR888 already. Null for an empty image or one
    /// that is too large.
    static PicturePtr fromImage(const QImage& image);
    enum class Rows { TopFirst, BottomFirst };
    /// Copies 24-bit pixels: blue, green, red.
    static PicturePtr fromPixels(const uchar* pixels, int width, int height, int stride, Rows rows);

    int width() const { return width_; }
    int height() const { return height_; }

    /// What the camera sent; empty when the picture was made from pixels.
    const ByteString& jpeg() const { return jpeg_; }
    /// A room for whoever needs every pixel.
    static constexpr QSize kWhole{kMostRowBytes, kMostRows};
    /// Whether the pixels for that room are there. Never waits.
    bool isDecoded(const QSize& room = kWhole) const { return foundFor(halvings(room)) >= 0; }
    /// Whether somebody asked for the pixels and there were none.
    bool isBroken() const { return broken_; }
    /// The pixels, at least as many as can be seen when the picture is fitted into a room of so
    /// many: Format_BGR888, top row first. Null when the JPEG is broken.
    QImage image(const QSize& room = kWhole) const;
    /// The picture at an eighth of its size (rounded up), each pixel the mean of a block of 8 × 8.
    /// Costs half a full decode while there are no pixels yet.
    QImage eighth() const;

private:
    Picture() = default;
    int halvings(const QSize& room) const;
    int foundFor(int halvings) const;
    void make(int halvings) const;

    int width_ = 0, height_ = 0;
    ByteString jpeg_;
    /// The picture halved no, one, two and three times. What is there stays as it is.
    struct Size {
        QImage image;
        std::atomic<bool> isThere{false};
    };
    mutable std::array<Size, 4> sizes_;
    mutable std::mutex making_;
    mutable std::atomic<bool> broken_{false};
};

}  // namespace vardex

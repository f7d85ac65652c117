#pragma once

#include <QImage>

#include "runtime/text.h"

namespace vardex {

/// A frame's picture as a destination stores or sends it: scaled, marked, and encoded at most once.
class PreparedPicture {
public:
    PreparedPicture(QImage image, int quality) : image_(std::move(image)), quality_(quality) {}

    bool isNull() const { return image_.isNull(); }
    const QImage& image() const { return image_; }
    int quality() const { return quality_; }
    /// Empty when there is no picture.
    const ByteString& jpeg() const;
    /// In the format of a file's extension, without its dot; empty when there is no such format.
    ByteString encoded(const String& extension) const;

private:
    QImage image_;
    int quality_;
    mutable ByteString jpeg_;
};

}  // namespace vardex

#pragma once

#include <QImage>

#include "runtime/zip_reader.h"

class QPainter;

namespace vardex {

/// A picture of a skin, with a sharper one for screens of double resolution: "name@2x.png" beside
/// "name.png", where the package has it.
class SkinPicture {
public:
    SkinPicture() = default;
    /// Null when the entry is missing, no picture, or larger than 4096 × 4096.
    static SkinPicture load(const ZipReader& package, const String& name);

    bool isNull() const { return normal_.isNull(); }
    QSize size() const { return normal_.size(); }
    /// Stretched over the place; nothing when the picture is null.
    void draw(QPainter& painter, const QRect& place) const;
    /// In its own size.
    void draw(QPainter& painter, QPoint corner) const { draw(painter, QRect(corner, size())); }

private:
    QImage normal_, doubled_;
};

}  // namespace vardex

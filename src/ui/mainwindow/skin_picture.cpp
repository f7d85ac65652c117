#include "ui/mainwindow/skin_picture.h"

#include <QBuffer>
#include <QImageReader>
#include <QPainter>

#include "runtime/paths.h"

namespace vardex {

namespace {

constexpr int kLargestSide = 4096;

QImage readPicture(const ZipReader& package, const String& name) {
    ByteString bytes = package.readEntry(name);
    QBuffer buffer(&bytes);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    if (!size.isValid() || size.width() > kLargestSide || size.height() > kLargestSide) return {};
    return reader.read();
}

}  // namespace

SkinPicture SkinPicture::load(const ZipReader& package, const String& name) {
    SkinPicture picture;
    picture.normal_ = readPicture(package, name);
    const String doubled = PathTools::removeExtension(name, PathTools::Folder::Keep) + u"@2x."_s +
                           PathTools::extensionOf(name);
    if (!picture.isNull()) picture.doubled_ = readPicture(package, doubled);
    return picture;
}

void SkinPicture::draw(QPainter& painter, const QRect& place) const {
    if (isNull() || place.isEmpty()) return;
    const bool sharp = place.width() * painter.device()->devicePixelRatioF() > normal_.width() &&
                       !doubled_.isNull();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(place, sharp ? doubled_ : normal_);
}

}  // namespace vardex

#include "destinations/prepared_picture.h"

#include "frame/jpeg.h"
#include "frame/picture_files.h"

namespace vardex {

PreparedPicture::PreparedPicture(PicturePtr picture, const ImageSettings& settings)
    : picture_(std::move(picture)),
      quality_(jpegQuality(settings)),
      isQualityChosen_(settings.quality() != 0) {}

const ByteString& PreparedPicture::jpeg() const {
    if (!jpeg_.isEmpty() || isNull()) return jpeg_;
    const ByteString& own = picture_->jpeg();
    // Encoding it again is four times the work of keeping it.
    const int worthIt = isQualityChosen_ ? 1 : 2;
    const bool isTaken = !own.isEmpty() && !Jpeg::isFinerThan(own, quality_, worthIt);
    return jpeg_ = isTaken ? own : pictureBytes(image(), Extensions::picture, quality_);
}

ByteString PreparedPicture::encoded(const String& extension) const {
    const bool isJpeg = equalNoCase(extension, u"jpg"_s) || equalNoCase(extension, u"mjpg"_s);
    return isJpeg ? jpeg() : pictureBytes(image(), extension, quality_);
}

}  // namespace vardex

#include "destinations/prepared_picture.h"

#include "frame/jpeg.h"
#include "frame/picture_files.h"

namespace vardex {

const ByteString& PreparedPicture::jpeg() const {
    if (!jpeg_.isEmpty() || isNull()) return jpeg_;
    const ByteString& own = picture_->jpeg();
    const bool isTaken = !own.isEmpty() && !Jpeg::isMuchFinerThan(own, quality_);
    return jpeg_ = isTaken ? own : pictureBytes(image(), Extensions::picture, quality_);
}

ByteString PreparedPicture::encoded(const String& extension) const {
    const bool isJpeg = equalNoCase(extension, u"jpg"_s) || equalNoCase(extension, u"mjpg"_s);
    return isJpeg ? jpeg() : pictureBytes(image(), extension, quality_);
}

}  // namespace vardex

#include "actions/prepared_picture.h"

#include "frame/picture_files.h"

namespace vardex {

const ByteString& PreparedPicture::jpeg() const {
    if (jpeg_.isEmpty() && !isNull()) jpeg_ = pictureBytes(image_, Extensions::picture, quality_);
    return jpeg_;
}

ByteString PreparedPicture::encoded(const String& extension) const {
    const bool isJpeg = equalNoCase(extension, u"jpg"_s) || equalNoCase(extension, u"mjpg"_s);
    return isJpeg ? jpeg() : pictureBytes(image_, extension, quality_);
}

}  // namespace vardex

#include "actions/prepared_picture.h"

#include "frame/picture_files.h"

namespace vardex {

const ByteString& PreparedPicture::jpeg() const {
    if (jpeg_.isEmpty() && !isNull()) jpeg_ = pictureBytes(image_, Extensions::picture, quality_);
    return jpeg_;
}

}  // namespace vardex

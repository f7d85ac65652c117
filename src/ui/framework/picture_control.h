#pragma once

#include "ui/framework/custom_window.h"
#include "ui/widgets/header_picture.h"

namespace vardex {
inline namespace framework {

/// A picture stretched over the whole control: what a dialog begins with.
class PictureControl : public CustomWindow {
public:
    PictureControl(Dialog& dialog, int id, HeaderPicture picture = HeaderPicture::None)
        : CustomWindow(dialog, id), header_(picture) {}

    void setPicture(HeaderPicture picture);
    void setImage(const QImage& image);
    /// The bytes of a picture file; what cannot be read leaves the old picture.
    void setImage(const ByteString& bytes);

protected:
    bool onPaint(QPainter& painter) override;

private:
    HeaderPicture header_;
    QImage image_;
};

}  // namespace framework
}  // namespace vardex

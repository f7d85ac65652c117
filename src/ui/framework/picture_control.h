#pragma once

#include "ui/framework/custom_window.h"

namespace vardex {

/// The pictures that the program's dialogs begin with.
enum class HeaderPicture {
    None,
    Camera,
    Motion,
    Folder,
    Film,
    Clock,
    Lock,
    Mail,
    Phone,
    Globe,
    Gear,
    Mark,
    Update,
    Person,
};

/// A picture stretched over the whole control: a dialog's header.
class PictureControl : public CustomWindow {
public:
    PictureControl(Dialog& dialog, int id, HeaderPicture picture = HeaderPicture::None)
        : CustomWindow(dialog, id), header_(picture) {}

    void setImage(const QImage& image);
    /// The bytes of a picture file; what cannot be read leaves the old picture.
    void setImage(const ByteString& bytes);

protected:
    bool onPaint(QPainter& painter) override;

private:
    HeaderPicture header_;
    QImage image_;
};

}  // namespace vardex

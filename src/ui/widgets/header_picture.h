#pragma once

class QPainter;
class QRect;

namespace vardex {

/// The pictures that the program's own dialogs begin with, and those of message boxes. Drawn, so
/// that they are sharp at any size.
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
    Information,
    Question,
    Warning,
    Error,
};

/// In the middle of the place, as large as fits.
void drawHeaderPicture(QPainter& painter, const QRect& place, HeaderPicture picture);

}  // namespace vardex

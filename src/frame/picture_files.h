#pragma once

#include <QImage>

#include "settings/image_settings.h"

namespace vardex {

class Picture;

namespace Extensions {
/// What the program itself writes.
inline constexpr Name picture{u".jpg"};
}  // namespace Extensions

/// Writes the format that the path's extension names, in one step: a failed save leaves an old file
/// as it was. Quality 1 to 100.
bool savePictureFile(const QImage& image, const String& path, int quality);
/// A JPEG file gets what the camera sent, if it sent the picture that way.
bool savePictureFile(const Picture& picture, const String& path, int quality);

/// The picture's bytes in the format of the extension, with or without its dot; empty on failure.
ByteString pictureBytes(const QImage& image, const String& extension, int quality);
/// The extensions of the files that it writes, in small letters and without a dot.
StringList writtenPictureExtensions();

/// A picture of any format that the program reads, as it is stored: not turned, and with its
/// transparent parts. Null when it is damaged or too large.
QImage decodePicture(const ByteString& bytes);
/// The extensions of the files that it reads, in small letters and without a dot.
StringList pictureExtensions();

/// The quality that an image-settings element asks for.
int jpegQuality(const ImageSettings& settings);

}  // namespace vardex

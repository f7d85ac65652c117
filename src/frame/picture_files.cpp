#include "frame/picture_files.h"

#include <QBuffer>
#include <QImageReader>
#include <QImageWriter>

#include "frame/jpeg.h"
#include "frame/picture.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

bool savePictureFile(const QImage& image, const String& path, int quality) {
    const ByteString bytes = pictureBytes(image, PathTools::extensionOf(path), quality);
    return !bytes.isEmpty() && FileTools::writeFile(path, bytes);
}

ByteString pictureBytes(const QImage& image, const String& extension, int quality) {
    if (image.isNull()) return {};
    const ByteString format =
        toByteString(extension.startsWith(u'.') ? extension.mid(1) : extension).toLower();
    if (format == "jpg" || format == "jpeg") return Jpeg::encode(image, quality);
    if (!QImageWriter::supportedImageFormats().contains(format)) return {};
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format);
    writer.setQuality(quality);
    return writer.write(image) ? buffer.data() : ByteString();
}

StringList writtenPictureExtensions() {
    StringList extensions{u"jpg"_s, u"jpeg"_s};
    for (const ByteString& format : QImageWriter::supportedImageFormats())
        if (!extensions.contains(toString(format))) extensions.append(toString(format));
    return extensions;
}

QImage decodePicture(const ByteString& bytes) {
    QBuffer buffer;
    buffer.setData(bytes);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    if (size.isValid() && !Picture::isTaken(size)) return {};
    return reader.read();
}

StringList pictureExtensions() {
    StringList extensions;
    for (const ByteString& format : QImageReader::supportedImageFormats())
        extensions.append(toString(format).toLower());
    return extensions;
}

int jpegQuality(const ImageSettings& settings) {
    const auto quality = static_cast<std::uint32_t>(settings.quality());
    return quality == 0 ? 75 : static_cast<int>(std::min(quality, 100U));
}

}  // namespace vardex

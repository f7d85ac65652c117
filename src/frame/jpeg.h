#pragma once

#include <QImage>
#include <QSize>

#include "runtime/text.h"

/// JPEG through libjpeg-turbo. A broken picture is an empty result, never half a picture.
namespace vardex::Jpeg {

/// The size that the header tells; empty when this is no JPEG, or one in the colours of a printer,
/// which decode() does not read.
QSize size(const ByteString& jpeg);
/// Format_BGR888. `scale` is 1, 2, 4 or 8: the picture comes out at that part of its size.
QImage decode(const ByteString& jpeg, int scale = 1);
/// Whether the picture's brightness has steps less than half as large as that quality needs. Only
/// then is it worth encoding anew, which is four times the work of keeping it.
bool isMuchFinerThan(const ByteString& jpeg, int quality);
/// The same picture with its code tables. Many cameras leave out the standard ones, and most
/// programs cannot open such a picture.
ByteString withCodeTables(const ByteString& jpeg);
/// Quality 1 to 100.
ByteString encode(const QImage& image, int quality);

}  // namespace vardex::Jpeg

#pragma once

#include <QImage>

namespace vardex {

/// An image in Format_BGR888 with undefined pixels, whose memory is used again when the last copy
/// of the image goes. The system would hand out a frame's megabytes afresh each time, page by page,
/// which costs as much as a tenth of decoding into them.
QImage newFrameImage(const QSize& size);

}  // namespace vardex

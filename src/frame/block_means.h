#pragma once

#include <QImage>

namespace vardex {

/// The means of blocks of 2 × 2, 4 × 4 or 8 × 8 pixels, channel by channel; blocks that the edge
/// cuts count the pixels they have. For Format_BGR888.
QImage blockMeans(const QImage& image, int block);

}  // namespace vardex

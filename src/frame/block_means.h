#pragma once

#include <QImage>

namespace vardex {

/// The means of blocks of 8 × 8 pixels, channel by channel; blocks that the edge cuts count the
/// pixels they have. For Format_BGR888.
QImage blockMeans(const QImage& image);

}  // namespace vardex

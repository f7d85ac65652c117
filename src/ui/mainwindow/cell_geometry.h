#pragma once

#include <QRect>
#include <vector>

#include "app/grid_layout.h"

/// Where the cells of the preview grid may be. The board is the whole grid; a line of one pixel
/// stays free around it and between the cells.
namespace vardex {

/// The places of a page's cells, row by row; none when the board is too small.
std::vector<QRect> pageSlots(QSize board, GridLayout layout);

/// What a zoomed cell fills.
QRect wholeBoard(QSize board);

/// A dragged cell, moved back onto the board.
QRect clampPosition(QRect cell, QSize board);
/// A resized cell, cut at the board's edges but at least 50 × 50.
QRect clampSize(QRect cell, QSize board);
/// A cell that had this place on a board of another size.
QRect scaledCell(QRect cell, QSize from, QSize to);

}  // namespace vardex

#pragma once

#include <QRect>
#include <vector>

#include "runtime/text.h"

/// Where the cells of the preview grid may be. The board is the whole grid; a line of one pixel
/// stays free around it and between the cells.
namespace vardex {

struct GridLayout {
    int columns = 1, rows = 1;
    int cells() const { return columns * rows; }
    bool operator==(const GridLayout&) const = default;
};

/// "3x2" is three columns and two rows; a text without an "x" is the smallest square that holds
/// `sources` cells, less its empty rows.
GridLayout parseGridLayout(const String& text, int sources);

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

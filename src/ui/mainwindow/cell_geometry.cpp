#include "ui/mainwindow/cell_geometry.h"

#include <algorithm>

namespace vardex {

std::vector<QRect> pageSlots(QSize board, GridLayout layout) {
    const int width = (board.width() - layout.columns - 1) / layout.columns;
    const int height = (board.height() - layout.rows - 1) / layout.rows;
    std::vector<QRect> places;
    if (width <= 0 || height <= 0) return places;
    for (int row = 0; row < layout.rows; ++row)
        for (int column = 0; column < layout.columns; ++column)
            places.emplace_back(1 + column * (width + 1), 1 + row * (height + 1), width, height);
    return places;
}

QRect wholeBoard(QSize board) { return {1, 1, board.width() - 2, board.height() - 2}; }

QRect clampPosition(QRect cell, QSize board) {
    cell.moveTopLeft({std::max(cell.x(), 1), std::max(cell.y(), 1)});
    if (cell.x() + cell.width() > board.width() - 1)
        cell.moveLeft(board.width() - 1 - cell.width());
    if (cell.y() + cell.height() > board.height() - 1)
        cell.moveTop(board.height() - 1 - cell.height());
    return cell;
}

QRect clampSize(QRect cell, QSize board) {
    constexpr int kLeast = 50;
    cell.setWidth(std::max(std::min(cell.width(), board.width() - 1 - cell.x()), kLeast));
    cell.setHeight(std::max(std::min(cell.height(), board.height() - 1 - cell.y()), kLeast));
    return cell;
}

QRect scaledCell(QRect cell, QSize from, QSize to) {
    if (from.width() <= 2 || from.height() <= 2) return cell;
    const double across = double(to.width() - 2) / (from.width() - 2);
    const double down = double(to.height() - 2) / (from.height() - 2);
    const auto nearest = [](double value) { return static_cast<int>(value + 0.5); };
    return {nearest(across * (cell.x() - 1)) + 1, nearest(down * (cell.y() - 1)) + 1,
            nearest(across * cell.width()), nearest(down * cell.height())};
}

}  // namespace vardex

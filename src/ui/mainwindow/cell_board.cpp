#include "ui/mainwindow/cell_board.h"

#include <QPainter>
#include <algorithm>

#include "ui/mainwindow/cell_geometry.h"

namespace vardex {

CellBoard::~CellBoard() = default;

// --- cells ---------------------------------------------------------------------------------------

void CellBoard::addCell(std::unique_ptr<GridCell> cell) {
    zOrder_.insert(zOrder_.begin(), cellCount());
    homes_.push_back(cell->place);
    homeBoard_ = size();
    cells_.push_back(std::move(cell));
}

void CellBoard::clearCells() {
    cells_.clear();
    zOrder_.clear();
    homes_.clear();
    selected_ = -1;
    press_ = {};
    invalidate();
}

QRect CellBoard::cellRect(int index) const {
    return isCell(index) ? cells_[std::size_t(index)]->place : QRect();
}

QRect CellBoard::unzoomedRect(int index) const {
    return isCell(index) && cells_[std::size_t(index)]->zoomed
               ? scaledCell(homes_[std::size_t(index)], homeBoard_, size())
               : cellRect(index);
}

void CellBoard::setCellRect(int index, QRect place) {
    if (!isCell(index)) return;
    cell(index).zoomed = false;
    cell(index).place = place;
    homes_[std::size_t(index)] = place;
    invalidate();
}

void CellBoard::setCellVisible(int index, bool visible) {
    if (!isCell(index) || cell(index).visible == visible) return;
    cell(index).visible = visible;
    if (!visible && index == selected_) select(-1);
    invalidate();
}

void CellBoard::select(int index) {
    if (selected_ == index) return;
    if (isCell(selected_)) cell(selected_).selected = false;
    selected_ = index;
    if (isCell(selected_)) cell(selected_).selected = true;
    invalidate();
}

void CellBoard::setZOrder(const std::vector<int>& order) {
    if (std::is_permutation(order.begin(), order.end(), zOrder_.begin(), zOrder_.end()))
        zOrder_ = order;
}

bool CellBoard::bringToFront(int index) {
    const auto found = std::find(zOrder_.begin(), zOrder_.end(), index);
    if (found == zOrder_.begin() || found == zOrder_.end()) return false;
    std::rotate(zOrder_.begin(), found, found + 1);
    return true;
}

void CellBoard::toggleZoom(int index) {
    if (!isCell(index)) return;
    GridCell& zooming = cell(index);
    zooming.zoomed = !zooming.zoomed;
    zooming.place = zooming.zoomed ? wholeBoard(size())
                                   : scaledCell(homes_[std::size_t(index)], homeBoard_, size());
    if (zooming.zoomed) bringToFront(index);
    invalidate();
}

void CellBoard::storeHomes() {
    std::vector<QRect> homes;
    for (int i = 0; i < cellCount(); ++i) homes.push_back(unzoomedRect(i));
    homes_ = std::move(homes);
    homeBoard_ = size();
}

// --- drawing -------------------------------------------------------------------------------------

void CellBoard::attach(QWidget* widget) {
    CustomWindow::attach(widget);
    if (widget) widget->setAttribute(Qt::WA_OpaquePaintEvent);
}

void CellBoard::setLook(CellLook look, QColor background, QColor frame) {
    look_ = std::move(look);
    background_ = background;
    frame_ = frame;
    invalidate();
}

void CellBoard::redrawCell(int index) { invalidate(cellRect(index)); }

bool CellBoard::onPaint(QPainter& painter) {
    const QRect board(QPoint(), size());
    painter.fillRect(board, background_);
    painter.setPen(frame_);
    painter.drawRect(board.adjusted(0, 0, -1, -1));
    if (cells_.empty()) drawEmptyState(painter, board);
    const QRect wanted = painter.clipBoundingRect().toAlignedRect();
    for (auto index = zOrder_.rbegin(); index != zOrder_.rend(); ++index) {
        GridCell& each = cell(*index);
        if (!each.visible || (!wanted.isEmpty() && !wanted.intersects(each.place))) continue;
        painter.save();
        each.draw(painter, look_);
        painter.restore();
    }
    return true;
}

bool CellBoard::onSize(QSize size) {
    for (std::size_t i = 0; i < cells_.size(); ++i) {
        if (homes_[i].isEmpty()) continue;  // was never given a place
        cells_[i]->place =
            cells_[i]->zoomed
                ? wholeBoard(size)
                : clampPosition(clampSize(scaledCell(homes_[i], homeBoard_, size), size), size);
    }
    invalidate();
    return false;
}

// --- mouse ---------------------------------------------------------------------------------------

int CellBoard::cellAt(QPoint point) const {
    for (const int index : zOrder_)
        if (cells_[std::size_t(index)]->visible &&
            cells_[std::size_t(index)]->place.contains(point))
            return index;
    return -1;
}

bool CellBoard::isOverGrip(QPoint point) const {
    const int index = cellAt(point);
    return index >= 0 && !cells_[std::size_t(index)]->zoomed &&
           cells_[std::size_t(index)]->gripRect().contains(point);
}

bool CellBoard::onLButtonDown(QPoint point) {
    widget()->setFocus();
    const int index = cellAt(point);
    press_ = {};
    if (index < 0) return true;
    select(index);
    if (bringToFront(index)) invalidate();
    if (cell(index).headerButtonRect().contains(point)) {
        notifyCell(index);
        return true;
    }
    if (!cell(index).zoomed)
        press_ = {.cell = index,
                  .resizing = isOverGrip(point),
                  .from = point,
                  .place = cell(index).place};
    return true;
}

bool CellBoard::onMouseMove(QPoint point) {
    if (!isCell(press_.cell)) {
        setCursor(isOverGrip(point) ? Qt::SizeFDiagCursor : Qt::ArrowCursor);
        return true;
    }
    const QPoint moved = point - press_.from;
    QRect place = press_.place;
    if (press_.resizing)
        place =
            clampSize(QRect(place.topLeft(), place.size() + QSize(moved.x(), moved.y())), size());
    else
        place = clampPosition(place.translated(moved), size());
    if (place != cell(press_.cell).place) {
        cell(press_.cell).place = place;
        press_.moved = true;
        invalidate();
    }
    return true;
}

bool CellBoard::onLButtonUp(QPoint) {
    if (press_.moved) storeHomes();
    press_ = {};
    return true;
}

bool CellBoard::onLButtonDblClk(QPoint point) {
    press_ = {};
    toggleZoom(cellAt(point));
    return true;
}

bool CellBoard::onRButtonDown(QPoint point) {
    const int index = cellAt(point);
    press_ = {};
    if (index < 0) {
        notifyEmptyArea();
        return true;
    }
    select(index);
    if (bringToFront(index)) invalidate();
    notifyCell(index);
    return true;
}

}  // namespace vardex

#include "ui/sourcedialogs/zone_mask.h"

#include <algorithm>

#include "processing/luma_grid.h"

namespace vardex {

namespace {
template <class Visit>
void forEachCell(const QRect& cells, Visit visit) {
    for (int row = cells.top(); row <= cells.bottom(); ++row)
        for (int column = cells.left(); column <= cells.right(); ++column)
            visit(QPoint(column, row));
}
}  // namespace

ZoneMask::ZoneMask(const RectText& zone, const QSize& picture,
                   const std::vector<std::uint32_t>& cells)
    : grid_(LumaGrid::cellsOf(picture)),
      leftOut_(static_cast<std::size_t>(grid_.width()) * static_cast<std::size_t>(grid_.height())) {
    setZone(zone);
    if (cells.empty()) return;
    clear();
    for (const std::uint32_t cell : cells)
        if (cell < leftOut_.size()) leftOut_[cell] = false;
}

std::size_t ZoneMask::index(QPoint cell) const {
    return static_cast<std::size_t>(cell.y() * grid_.width() + cell.x());
}

void ZoneMask::setZone(const RectText& zone) { bounds_ = LumaGrid::cellsOf(zone, grid_); }

bool ZoneMask::isWatched(QPoint cell) const {
    return bounds_.contains(cell) && !leftOut_[index(cell)];
}

bool ZoneMask::paint(QPoint cell, int brush, bool watched) {
    bool changed = false;
    forEachCell(brushCells(cell, brush) & bounds_, [&](QPoint one) {
        changed |= leftOut_[index(one)] == watched;
        leftOut_[index(one)] = !watched;
    });
    return changed;
}

void ZoneMask::selectAll() {
    forEachCell(bounds_, [this](QPoint cell) { leftOut_[index(cell)] = false; });
}

void ZoneMask::clear() {
    forEachCell(bounds_, [this](QPoint cell) { leftOut_[index(cell)] = true; });
}

void ZoneMask::invert() {
    forEachCell(bounds_, [this](QPoint cell) { leftOut_[index(cell)].flip(); });
}

std::vector<std::uint32_t> ZoneMask::cells() const {
    std::vector<std::uint32_t> cells;
    forEachCell(bounds_, [&](QPoint cell) {
        if (isWatched(cell)) cells.push_back(static_cast<std::uint32_t>(index(cell)));
    });
    const bool all = cells.size() == static_cast<std::size_t>(bounds_.width() * bounds_.height());
    return all ? std::vector<std::uint32_t>() : cells;
}

QRect brushCells(QPoint cell, int brush) {
    const int before = (brush - 1) / 2;
    return {cell.x() - before, cell.y() - before, brush, brush};
}

int largestBrush(const RectText& zone) {
    return std::clamp(std::max(zone.width(), zone.height()) / 16, 1, 100) + 1;
}

}  // namespace vardex

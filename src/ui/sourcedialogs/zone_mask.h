#pragma once

#include <QPoint>
#include <QRect>
#include <vector>

#include "runtime/text.h"

namespace vardex {

/// What a square brush covers. One of an even size reaches a cell further to the right and down.
QRect brushCells(QPoint cell, int brush);
/// The largest brush that is of use in a zone.
int largestBrush(const RectText& zone);

/// Which cells of a motion zone count. They are those of the detector (LumaGrid), by column and row
/// of the picture.
class ZoneMask {
public:
    ZoneMask() = default;
    /// `cells` as a zone stores them; none: all count.
    ZoneMask(const RectText& zone, const QSize& picture, const std::vector<std::uint32_t>& cells);

    /// The zone has another rectangle. What it newly covers counts; what was left out stays out.
    void setZone(const RectText& zone);

    /// The cells of the zone's rectangle.
    const QRect& bounds() const { return bounds_; }
    bool counts(QPoint cell) const;
    /// What the brush covers of the zone counts, or is left out. False when nothing has changed.
    bool paint(QPoint cell, int brush, bool counts);
    void selectAll();
    void clear();
    void invert();

    /// As a zone stores them: none when all count. None of them is stored in the same way, for a
    /// zone that never sees anything is of no use.
    std::vector<std::uint32_t> cells() const;

    bool operator==(const ZoneMask&) const = default;

private:
    std::size_t index(QPoint cell) const;

    QSize grid_;
    QRect bounds_;
    std::vector<bool> leftOut_;  ///< of the whole picture
};

}  // namespace vardex

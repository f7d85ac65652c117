#pragma once

#include "processing/luma_grid.h"

namespace vardex {

/// Where a motion zone lies on a picture: a rectangle, and which cells of it count. Cameras get
/// another resolution, and are turned or scaled: the zone stays where it was drawn in the scene.
struct ZoneArea {
    RectText rect;
    std::vector<std::uint32_t> cells;  ///< empty: all
    PictureShape picture;              ///< not set: the first for which somebody asks

    ZoneArea() = default;
    ZoneArea(const RectText& rect, std::vector<std::uint32_t> cells, const PictureShape& picture)
        : rect(rect), cells(std::move(cells)), picture(picture) {}
    explicit ZoneArea(const ZoneSettings& zone)
        : ZoneArea(zone.rect(), zone.cells(), zone.drawnOn()) {}
    void store(ZoneSettings zone) const;

    ZoneArea on(const PictureShape& other) const;
};

/// What a preview measures of a zone on such pictures.
GridItem itemOn(const PictureShape& picture, const ZoneSettings& zone);

}  // namespace vardex

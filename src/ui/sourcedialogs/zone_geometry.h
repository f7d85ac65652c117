#pragma once

#include <QPoint>
#include <QSize>
#include <QTransform>
#include <vector>

#include "processing/zone_area.h"

/// Where the rectangles of motion zones are on the screen, and what becomes of them when they are
/// dragged. They are in pixels of the picture; a transformation leads from there to the screen.
namespace vardex {

/// No zone is dragged smaller than this, in pixels of the screen.
constexpr int kLeastZone = 11;

/// What of the zone lies in the picture; one that is wholly outside is moved in.
RectText insidePicture(const RectText& zone, const QSize& picture);
/// The zone as people see it on such a picture.
ZoneArea shownArea(const ZoneSettings& zone, const PictureShape& picture);
/// Whether it had to be moved into the picture for that: where it lies nothing is measured.
bool isOutside(const ZoneSettings& zone, const PictureShape& picture);

/// What the mouse is over.
enum class ZonePart {
    None,
    Inside,
    Border,
    Left,
    Right,
    Top,
    Bottom,
    TopLeft,
    BottomRight,
    TopRight,
    BottomLeft
};
QRect screenRect(const RectText& zone, const QTransform& toScreen);
/// The handles of the selected zone reach further than those of others.
ZonePart partAt(QPoint point, const QRect& zone, bool isSelected);
/// The zone that a click takes, and which part of it; -1: none. Of nested zones the smallest.
struct ZoneHit {
    int zone = -1;
    ZonePart part = ZonePart::None;
};
ZoneHit zoneAt(QPoint point, const std::vector<QRect>& zones, int selected);

/// Moved by so many pixels, but not out of the picture.
RectText movedZone(const RectText& zone, QPoint by, const QSize& picture);
/// The dragged part follows to that pixel, but not out of the picture, and the zone keeps its least
/// size.
RectText resizedZone(const RectText& zone, ZonePart part, QPoint to, int least,
                     const QSize& picture);

}  // namespace vardex

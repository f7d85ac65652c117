#include "ui/mainwindow/zone_overlay.h"

#include "app/settings_document.h"

namespace vardex {

ZoneOverlay::ZoneOverlay(const SourceSettings& source) {
    const ProcessorSettings detector = findMotionDetector(source);
    if (!detector.isOn()) return;
    for (const ZoneSettings& zone : detector.zones())
        if (zone.threshold() > 0) zones_.emplace_back(zone.clone());
}

std::vector<RectText> ZoneOverlay::apply(const VideoFrame& frame, QImage& image, Fill fill) {
    if (zones_.empty()) return {};
    if (const PictureShape picture = frame.shape(); picture != picture_) {
        picture_ = picture;
        measured_.clear();
        for (const ZoneSettings& zone : zones_) measured_.push_back(measuredZoneOn(picture, zone));
    }
    grid_.measureZones(frame, measured_);
    std::vector<RectText> fired = rectsWithMotion(measured_);
    if (fill == Fill::Yes && !fired.empty()) grid_.markMotionCells(image);
    return fired;
}

}  // namespace vardex

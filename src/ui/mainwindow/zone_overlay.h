#pragma once

#include <vector>

#include "processing/zone_area.h"
#include "settings/source_settings.h"

namespace vardex {

/// Shows on a preview what the source's motion detector sees: a light copy of its zones.
class ZoneOverlay {
public:
    /// Without zones when the source's motion detector is off.
    explicit ZoneOverlay(const SourceSettings& source);

    enum class Fill { No, Yes };
    /// Looks at the frame and, with Fill::Yes, tints what moves in the image, which then becomes a
    /// copy. Returns the zones that fired.
    std::vector<RectText> apply(const VideoFrame& frame, QImage& image, Fill fill);

private:
    LumaGrid grid_;
    std::vector<ZoneSettings> zones_;
    std::vector<GridItem> items_;  ///< the zones on such pictures:
    PictureShape picture_;
};

}  // namespace vardex

#include "settings/destination_settings.h"

#include "settings/image_settings.h"

namespace vardex {

ImageSettings DestinationSettings::imageSettings() const { return childOf<ImageSettings>(*this); }

ImageSettings ensureImageSettings(DestinationSettings destination) {
    return ensureChildOf<ImageSettings>(destination);
}

}  // namespace vardex

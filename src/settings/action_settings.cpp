#include "settings/action_settings.h"

#include "settings/image_settings.h"

namespace vardex {

ImageSettings ActionSettings::imageSettings() const { return childOf<ImageSettings>(*this); }

ImageSettings imageSettingsOf(ActionSettings action) {
    return ensureChildOf<ImageSettings>(action);
}

}  // namespace vardex

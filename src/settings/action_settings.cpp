#include "settings/action_settings.h"

#include "settings/image_settings.h"

namespace vardex {

ImageSettings ActionSettings::imageSettings() const { return childOf<ImageSettings>(*this); }

std::uint32_t usualInterval(const String& kind) {
    if (kind == ActionKinds::sendSms) return 60'000;
    const bool leavesHouse = kind == ActionKinds::sendMail || kind == ActionKinds::uploadFtp ||
                             kind == ActionKinds::uploadHttp;
    return leavesHouse ? 30'000 : 10'000;
}

ImageSettings imageSettingsOf(ActionSettings action) {
    return ensureChildOf<ImageSettings>(action);
}

}  // namespace vardex

#include "settings/destination_settings.h"

#include "settings/image_settings.h"

namespace vardex {

ImageSettings DestinationSettings::imageSettings() const { return childOf<ImageSettings>(*this); }

std::uint32_t usualInterval(const String& kind) {
    if (kind == DestinationKinds::sendSms) return 60'000;
    const bool leavesHouse = kind == DestinationKinds::sendMail ||
                             kind == DestinationKinds::uploadFtp ||
                             kind == DestinationKinds::uploadHttp;
    return leavesHouse ? 30'000 : 10'000;
}

ImageSettings ensureImageSettings(DestinationSettings destination) {
    return ensureChildOf<ImageSettings>(destination);
}

}  // namespace vardex

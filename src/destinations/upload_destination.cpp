#include "destinations/upload_destination.h"

#include "destinations/picture_upload.h"
#include "destinations/refused_logins.h"
#include "settings/upload_settings.h"

namespace vardex {

void UploadDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (picture.isNull()) return;
    send(frame.sourceName, [this, picture, time = frame.captureTime](const StopToken& stop) {
        const DestinationSettings now = latestSettings();
        const UploadSettings upload(now);
        const SendTimes& times = context().sendTimes;
        // Each camera for itself: some servers refuse the login while too many others are there.
        return RefusedLogins::all().send(
            {String::number(now.id()), now.path(), upload.ftpLogin(), upload.ftpPassword()},
            {times.afterRefusedLogin, times.afterRefusedLogin},
            [&] { return PictureUpload::send(now, picture, time, names_, stop, times); });
    });
}

}  // namespace vardex

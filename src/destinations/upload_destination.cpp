#include "destinations/upload_destination.h"

#include "destinations/picture_upload.h"
#include "destinations/refused_logins.h"
#include "net/ftp_upload.h"
#include "settings/upload_settings.h"

namespace vardex {

void UploadDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (picture.isNull()) return;
    send(frame.sourceName, [this, picture, time = frame.captureTime](const StopToken& stop) {
        const DestinationSettings now = latestSettings();
        const UploadSettings upload(now);
        const bool isFtp = now.kind() == DestinationKinds::uploadFtp;
        const SendTimes& times = context().sendTimes;
        return RefusedLogins::all().send(
            {isFtp ? FtpTarget::fromAddress(now.path()).server : now.path(), upload.ftpLogin(),
             upload.ftpPassword()},
            {times.afterRefusedLogin, times.afterRefusedLogin},
            [&] { return PictureUpload::send(now, picture, time, names_, stop, times); });
    });
}

}  // namespace vardex

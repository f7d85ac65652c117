#include "destinations/upload_destination.h"

#include "destinations/picture_upload.h"

namespace vardex {

void UploadDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (picture.isNull()) return;
    send(frame.sourceName, [this, picture, time = frame.captureTime](const StopToken& stop) {
        return PictureUpload::send(latestSettings(), picture, time, names_, stop,
                                   context().sendTimes);
    });
}

}  // namespace vardex

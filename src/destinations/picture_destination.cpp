#include "destinations/picture_destination.h"

#include <cerrno>

#include "archive/bring_to_disk.h"
#include "destinations/photo_archive.h"
#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "settings/upload_settings.h"

namespace vardex {

void PictureDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    const String path = template_.expand(settings().path(), frame.captureTime);
    if (!picture.isNull() && !path.isEmpty())
        save(itemOf(frame, path), picture.encoded(PathTools::extensionOf(path)), frame.tickCount);
}

void PictureDestination::save(const ReportedDisk::Item& item, const ByteString& bytes,
                              std::int64_t tick) {
    const String path = item.path, folder = PathTools::folderOf(path);
    const bool isNewFolder = std::exchange(folder_, folder) != folder;
    const auto write = [=]() -> std::optional<SavingFailure> {
        if (bytes.isEmpty()) return SavingFailure::notEncoded(path);
        if (isNewFolder) FileTools::removeLeftovers(folder);
        if (!FileTools::writePicture(path, bytes)) return SavingFailure::at(path, errno);
        PhotoArchive::setTime(path, tick);
        PowerCut::bringToDisk(path);
        return std::nullopt;
    };
    disk_.disk().giveUp(path);
    disk_.save(item, write, bytes.size());
}

void WebPictureDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (!picture.isNull())
        save(itemOf(frame, path_), picture.encoded(PathTools::extensionOf(path_)), frame.tickCount);
}

/// Deletes the picture after all that are still to be saved.
void WebPictureDestination::withdraw(const String& path) {
    if (path.isEmpty()) return;
    disk().run([path] { return FileTools::remove(path), true; }, 0);
    disk().finish();
}

void WebPictureDestination::onSettingsApplied() {
    PictureDestination::onSettingsApplied();
    const String path = webPicturePath(settings().name(), UploadSettings(settings()).mjpeg());
    if (path == path_) return;
    withdraw(path_);
    path_ = path;
    withdraw(path_);  // left by a power cut
}

void WebPictureDestination::deactivate() {
    PictureDestination::deactivate();
    withdraw(path_);
}

String webPicturePath(const String& destinationName, bool streaming) {
    static constexpr Name kMotionPicture{u".mjpg"};
    return Paths::web() + PathTools::encodeFileName(destinationName) +
           (streaming ? kMotionPicture : Extensions::picture);
}

}  // namespace vardex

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
    save(template_.expand(settings().path(), frame.captureTime), frame, picture);
}

void PictureDestination::save(const String& path, const AddressedFrame& frame,
                              const PreparedPicture& picture) {
    if (picture.isNull() || path.isEmpty()) return;
    const String folder = PathTools::folderOf(path);
    const bool isNewFolder = std::exchange(folder_, folder) != folder;
    const ByteString bytes = picture.encoded(PathTools::extensionOf(path));
    const auto write = [path, folder, isNewFolder, bytes,
                        tick = frame.tickCount]() -> std::optional<SavingFailure> {
        if (bytes.isEmpty()) return SavingFailure::notEncoded(path);
        if (isNewFolder) FileTools::removeLeftovers(folder);
        if (!FileTools::writePicture(path, bytes)) return SavingFailure::at(path, errno);
        PhotoArchive::setTime(path, tick);
        PowerCut::bringToDisk(path);
        return std::nullopt;
    };
    disk_.disk().giveUp(path);
    disk_.save(itemOf(frame, path), write, bytes.size());
}

void PictureDestination::remove(const String& path) {
    if (path.isEmpty()) return;
    disk_.disk().run([path] { return FileTools::remove(path), true; }, 0);
    disk_.disk().finish();
}

void PictureDestination::move(const String& from, const String& to) {
    const auto rename = [=] {
        if (!FileTools::move(from, to)) FileTools::remove(from);
        return true;
    };
    disk_.disk().run(rename, 0);
    disk_.disk().finish();
}

void WebPictureDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    save(path_, frame, picture);
}

void WebPictureDestination::onSettingsApplied() {
    PictureDestination::onSettingsApplied();
    const String path = webPicturePath(settings().name(), UploadSettings(settings()).mjpeg());
    if (path == path_) return;
    remove(path);  // left by a power cut
    // The next picture may only come tomorrow.
    if (!path_.isEmpty()) move(path_, path);
    path_ = path;
}

void WebPictureDestination::deactivate() {
    PictureDestination::deactivate();
    remove(path_);
}

String webPicturePath(const String& destinationName, bool streaming) {
    static constexpr Name kMotionPicture{u".mjpg"};
    return Paths::web() + PathTools::encodeFileName(destinationName) +
           (streaming ? kMotionPicture : Extensions::picture);
}

}  // namespace vardex

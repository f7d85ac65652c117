#include "destinations/picture_destination.h"

#include <cerrno>
#include <map>
#include <mutex>

#include "archive/bring_to_disk.h"
#include "destinations/photo_archive.h"
#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "settings/upload_settings.h"

namespace vardex {

namespace {

/// Which destination keeps each picture for the web up to date, by path. With one “OK”, two may
/// swap their names, and each follows on a thread of its own.
struct Owners {
    std::mutex mutex;
    std::map<String, const void*> all;
};

Owners& owners() {
    static Owners& owners = *new Owners;  // never destroyed: writers may outlive main()
    return owners;
}

/// False if the picture is another one's.
bool release(const String& path, const void* owner) {
    const std::lock_guard guard(owners().mutex);
    const auto found = owners().all.find(path);
    if (found == owners().all.end()) return true;
    if (found->second != owner) return false;
    owners().all.erase(found);
    return true;
}

}  // namespace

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
    if (picture.isNull()) return;
    item_ = itemOf(frame, path_);
    bytes_ = picture.encoded(PathTools::extensionOf(path_));
    tick_ = frame.tickCount;
    publish();
}

void WebPictureDestination::publish() {
    {
        const std::lock_guard guard(owners().mutex);
        owners().all[path_] = this;
    }
    save(item_, bytes_, tick_);
}

/// Deletes the picture after all that are still to be saved.
void WebPictureDestination::withdraw(const String& path) {
    if (path.isEmpty()) return;
    disk().run(
        [path, owner = this] { return !release(path, owner) || FileTools::remove(path), true; }, 0);
    disk().finish();
}

void WebPictureDestination::onSettingsApplied() {
    PictureDestination::onSettingsApplied();
    const String path = webPicturePath(settings().name(), UploadSettings(settings()).mjpeg());
    if (path == path_) return;
    const String earlier = std::exchange(path_, path);
    if (bytes_.isEmpty()) {
        withdraw(path);  // left by a power cut
    } else {
        // The next picture may only come tomorrow.
        item_.destination = settings().name();
        item_.path = path;
        publish();
    }
    withdraw(earlier);
}

void WebPictureDestination::deactivate() {
    PictureDestination::deactivate();
    bytes_.clear();
    withdraw(path_);
}

String webPicturePath(const String& destinationName, bool streaming) {
    static constexpr Name kMotionPicture{u".mjpg"};
    return Paths::web() + PathTools::encodeFileName(destinationName) +
           (streaming ? kMotionPicture : Extensions::picture);
}

}  // namespace vardex

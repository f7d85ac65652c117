#include "actions/save_picture_action.h"

#include <cerrno>

#include "archive/power_cut.h"
#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

void SavePictureAction::execute(const ActionFrame& frame, const PreparedPicture& picture) {
    save(template_.expand(settings().path(), frame.captureTime), frame, picture);
}

void SavePictureAction::save(const String& path, const ActionFrame& frame,
                             const PreparedPicture& picture) {
    if (picture.isNull() || path.isEmpty()) return;
    const String folder = PathTools::folderOf(path);
    if (std::exchange(folder_, folder) != folder) FileTools::removeLeftovers(folder);
    const ByteString bytes = picture.encoded(PathTools::extensionOf(path));
    if (bytes.isEmpty()) return reportSaving(report_, frame, SavingFailure::notEncoded(path));
    if (!FileTools::writePicture(path, bytes))
        return reportSaving(report_, frame, SavingFailure::at(path, errno));
    PowerCut::bringToDisk(path);
    reportSaving(report_, frame, std::nullopt);
}

void WebPictureAction::execute(const ActionFrame& frame, const PreparedPicture& picture) {
    save(path_, frame, picture);
}

void WebPictureAction::onSettingsApplied() {
    SavePictureAction::onSettingsApplied();
    const String path =
        settings().isOn() ? webPicturePath(settings().name(), settings().mjpeg()) : String();
    if (path != path_) FileTools::remove(path_);
    path_ = path;
}

void WebPictureAction::onThreadEnd() { FileTools::remove(path_); }

String webPicturePath(const String& destinationName, bool streaming) {
    static constexpr Name kMotionPicture{u".mjpg"};
    return Paths::web() + PathTools::encodeFileName(destinationName) +
           (streaming ? kMotionPicture : Extensions::picture);
}

}  // namespace vardex

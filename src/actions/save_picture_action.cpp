#include "actions/save_picture_action.h"

#include "archive/power_cut.h"
#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/log.h"
#include "runtime/paths.h"

namespace vardex {

static constexpr Name kMotionPicture{u".mjpg"};

void SavePictureAction::execute(const ActionFrame& frame, const PreparedPicture& picture) {
    const String path = template_.expand(settings().path(), frame.captureTime);
    if (picture.isNull() || path.isEmpty()) return;
    const String folder = PathTools::folderOf(path);
    if (std::exchange(folder_, folder) != folder) FileTools::removeLeftovers(folder);
    const ByteString bytes = picture.encoded(PathTools::extensionOf(path));
    const bool works = !bytes.isEmpty() && FileTools::writePicture(path, bytes);
    if (works) PowerCut::bringToDisk(path);
    if (works_ && !works) writeLog(u"Cannot save the picture %1"_s.arg(path));
    works_ = works;
}

String webPicturePath(const String& destinationName, bool streaming) {
    return Paths::web() + PathTools::encodeFileName(destinationName) +
           (streaming ? kMotionPicture : Extensions::picture);
}

}  // namespace vardex

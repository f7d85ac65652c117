#include "destination_world.h"

#include "actions/save_picture_action.h"

namespace vardex {

ActionSettings DestinationWorld::completeDestinationOf(const String& kind) {
    ActionSettings destination;
    destination.ensureDefault();
    destination.setId(context.settings().newObjectId());
    destination.setOn(true);
    destination.setName(u"x-"_s + kind);
    destination.setKind(kind);

    const bool hasInterval = !destination.recordsVideo() && kind != ActionKinds::stamp;
    destination.setInterval(hasInterval ? 10'000 : 30);
    destination.setNoArchive(false);
    if (kind == ActionKinds::uploadHttp) {
        destination.setHttpField(u"picture"_s);
        destination.setHttpFile(u"picture.jpg"_s);
    }
    const std::map<String, String> targets{
        {ActionKinds::picture, u"/tmp/{y-m-d}.png"_s},
        {ActionKinds::pictureWeb, webPicturePath(destination.name(), false)},
        {ActionKinds::uploadFtp, u"ftp://127.0.0.1/camera/picture.jpg"_s},
        {ActionKinds::uploadHttp, u"http://127.0.0.1/upload"_s},
        {ActionKinds::runProgram, u"/bin/true"_s},
        {ActionKinds::playMedia, u"/tmp/alarm.ogg"_s}};
    if (targets.contains(kind)) destination.setPath(targets.at(kind));
    return destination;
}

}  // namespace vardex

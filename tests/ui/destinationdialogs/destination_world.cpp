#include "destination_world.h"

#include "actions/save_picture_action.h"

namespace vardex {

ActionSettings DestinationWorld::completeDestinationOf(const String& kind) {
    ActionSettings action;
    action.ensureDefault();
    action.setId(context.settings().newObjectId());
    action.setOn(true);
    action.setName(u"x-"_s + kind);
    action.setKind(kind);

    const bool hasInterval = !action.recordsVideo() && kind != ActionKinds::stamp;
    action.setInterval(hasInterval ? 10'000 : 30);
    action.setNoArchive(false);
    if (kind == ActionKinds::uploadHttp) {
        action.setHttpField(u"picture"_s);
        action.setHttpFile(u"picture.jpg"_s);
    }
    const std::map<String, String> targets{
        {ActionKinds::picture, u"/tmp/{y-m-d}.png"_s},
        {ActionKinds::pictureWeb, webPicturePath(action.name(), false)},
        {ActionKinds::uploadFtp, u"ftp://127.0.0.1/camera/picture.jpg"_s},
        {ActionKinds::uploadHttp, u"http://127.0.0.1/upload"_s},
        {ActionKinds::runProgram, u"/bin/true"_s},
        {ActionKinds::playMedia, u"/tmp/alarm.ogg"_s}};
    if (targets.contains(kind)) action.setPath(targets.at(kind));
    return action;
}

}  // namespace vardex

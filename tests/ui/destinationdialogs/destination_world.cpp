#include "destination_world.h"

#include "destinations/picture_destination.h"
#include "settings/message_settings.h"
#include "settings/upload_settings.h"

namespace vardex {

DestinationSettings DestinationWorld::completeDestinationOf(const String& kind) {
    DestinationSettings destination;
    destination.ensureDefault();
    destination.setId(context.settings().newObjectId());
    destination.setOn(true);
    destination.setName(u"x-"_s + kind);
    destination.setKind(kind);

    const bool hasInterval = !destination.recordsVideo() && kind != DestinationKinds::stamp;
    destination.setInterval(hasInterval ? 10'000 : 30);
    destination.setNoArchive(false);
    if (kind == DestinationKinds::uploadHttp) {
        UploadSettings upload(destination);
        upload.setHttpField(u"picture"_s);
        upload.setHttpFile(u"picture.jpg"_s);
    }
    if (kind == DestinationKinds::sendMail) {
        MailSettings mail(destination);
        mail.setMailFrom(u"yard@home.test"_s);
        mail.setMailTo(u"me@work.test"_s);
    }
    if (kind == DestinationKinds::sendSms) {
        SmsSettings sms(destination);
        sms.setSmsPhone(u"+393201234567"_s);
        sms.setSmsText(u"Motion"_s);
    }
    if (kind == DestinationKinds::sendNetwork)
        destination.setAttribute(Keys::messageTo, u"OFFICE"_s);
    const std::map<String, String> targets{
        {DestinationKinds::picture, u"/tmp/{y-m-d}.png"_s},
        {DestinationKinds::pictureWeb, webPicturePath(destination.name(), false)},
        {DestinationKinds::uploadFtp, u"ftp://127.0.0.1/camera/picture.jpg"_s},
        {DestinationKinds::uploadHttp, u"http://127.0.0.1/upload"_s},
        {DestinationKinds::runProgram, u"/bin/true"_s},
        {DestinationKinds::playMedia, u"/tmp/alarm.ogg"_s}};
    if (targets.contains(kind)) destination.setPath(targets.at(kind));
    return destination;
}

}  // namespace vardex

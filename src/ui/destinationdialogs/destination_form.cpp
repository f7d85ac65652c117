#include "ui/destinationdialogs/destination_form.h"

#include "texts/destination_editor.h"
#include "texts/destination_kinds.h"

namespace vardex {

namespace {

namespace T = DestinationEditorTexts;

template <class... Parts>
constexpr unsigned parts(Parts... parts) {
    return (0U | ... | static_cast<unsigned>(parts));
}

using enum DestinationPart;
constexpr unsigned kPicture = parts(Interval, Archive, MotionEnd, Marks, Image);
constexpr unsigned kNews = parts(Interval, Archive, MotionEnd);
constexpr unsigned kFile = parts(Target, Browse);

constexpr DestinationForm kForms[] = {
    {ActionKinds::picture, &T::pictureFile, {u""}, kPicture | kFile | parts(Test)},
    {ActionKinds::video, &T::recordingFile, {u""}, kFile | parts(Video, Archive, Marks, Image)},
    {ActionKinds::videoDevice, &T::recordingFile, {u""}, kFile | parts(Encoders, Archive)},
    {ActionKinds::pictureWeb, &T::pictureFile, {u""}, kPicture | parts(Streaming)},
    {ActionKinds::sendMail, nullptr, {u""}, kPicture | parts(Attach)},
    {ActionKinds::uploadFtp, &T::address, DestinationKindTexts::exampleFtpAddress,
     kPicture | parts(Target, Ftp, Test)},
    {ActionKinds::uploadHttp, &T::address, DestinationKindTexts::exampleHttpAddress,
     kPicture | parts(Target, Http, Test)},
    {ActionKinds::sendSms, nullptr, {u""}, kNews},
    {ActionKinds::sendNetwork, nullptr, {u""}, kNews},
    {ActionKinds::playMedia, &T::soundFile, {u""}, kNews | kFile | parts(Test)},
    {ActionKinds::runProgram, &T::command, DestinationKindTexts::exampleCommand,
     kPicture | kFile | parts(Test)},
    {ActionKinds::showWindow, nullptr, {u""}, kNews},
    {ActionKinds::stamp, nullptr, {u""}, parts(Image)},
    {ActionKinds::sendSkype, nullptr, {u""}, kNews},
};
constexpr DestinationForm kUnknown{{u""}, nullptr, {u""}, 0};

}  // namespace

const DestinationForm& DestinationForm::of(const String& kind) {
    for (const DestinationForm& form : kForms)
        if (form.kind == kind) return form;
    return kUnknown;
}

}  // namespace vardex

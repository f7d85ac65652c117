#include "ui/destinationdialogs/destination_form.h"

#include "texts/destination_editor.h"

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
    {ActionKinds::picture, &T::pictureFile, kPicture | kFile | parts(Test)},
    {ActionKinds::video, &T::recordingFile, kFile | parts(Video, Archive, Marks, Image)},
    {ActionKinds::videoDevice, &T::recordingFile, kFile | parts(Encoders, Archive)},
    {ActionKinds::pictureWeb, &T::pictureFile, kPicture | parts(Streaming)},
    {ActionKinds::sendMail, nullptr, kPicture | parts(Attach)},
    {ActionKinds::uploadFtp, &T::address, kPicture | parts(Target, Ftp, Test)},
    {ActionKinds::uploadHttp, &T::address, kPicture | parts(Target, Http, Test)},
    {ActionKinds::sendSms, nullptr, kNews},
    {ActionKinds::sendNetwork, nullptr, kNews},
    {ActionKinds::playMedia, &T::soundFile, kNews | kFile | parts(Test)},
    {ActionKinds::runProgram, &T::command, kPicture | kFile | parts(Test)},
    {ActionKinds::showWindow, nullptr, kNews},
    {ActionKinds::stamp, nullptr, parts(Image)},
    {ActionKinds::sendSkype, nullptr, kNews},
};
constexpr DestinationForm kUnknown{{u""}, nullptr, 0};

}  // namespace

const DestinationForm& DestinationForm::of(const String& kind) {
    for (const DestinationForm& form : kForms)
        if (form.kind == kind) return form;
    return kUnknown;
}

}  // namespace vardex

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
    {DestinationKinds::picture, &T::pictureFile, kPicture | kFile | parts(Test)},
    {DestinationKinds::video, &T::recordingFile, kFile | parts(Video, Archive, Marks, Image)},
    {DestinationKinds::videoDevice, &T::recordingFile, kFile | parts(Encoders, Archive)},
    {DestinationKinds::pictureWeb, &T::pictureFile, kPicture | parts(Streaming)},
    {DestinationKinds::sendMail, nullptr, kPicture | parts(Attach)},
    {DestinationKinds::uploadFtp, &T::address, kPicture | parts(Target, Ftp, Test)},
    {DestinationKinds::uploadHttp, &T::address, kPicture | parts(Target, Http, Test)},
    {DestinationKinds::sendSms, nullptr, kNews},
    {DestinationKinds::sendNetwork, nullptr, kNews},
    {DestinationKinds::playMedia, &T::soundFile, kNews | kFile | parts(Test)},
    {DestinationKinds::runProgram, &T::command, kPicture | kFile | parts(Test)},
    {DestinationKinds::showWindow, nullptr, kNews},
    {DestinationKinds::stamp, nullptr, parts(Image)},
    {DestinationKinds::sendSkype, nullptr, kNews},
};
constexpr DestinationForm kUnknown{{u""}, nullptr, 0};

}  // namespace

const DestinationForm& DestinationForm::of(const String& kind) {
    for (const DestinationForm& form : kForms)
        if (form.kind == kind) return form;
    return kUnknown;
}

}  // namespace vardex

#include "ui/destinationdialogs/destination_form.h"

#include "texts/destination_editor.h"
#include "ui/destinationdialogs/destination_trial.h"
#include "ui/destinationdialogs/mail_dialog.h"
#include "ui/destinationdialogs/short_message_dialog.h"
#include "ui/destinationdialogs/sms_dialog.h"

namespace vardex {

namespace {

namespace T = DestinationEditorTexts;

template <class... Parts>
constexpr unsigned parts(Parts... parts) {
    return (0U | ... | static_cast<unsigned>(parts));
}

using enum DestinationPart;
using namespace DestinationKinds;
constexpr unsigned kPicture = parts(Interval, Archive, MotionEnd, Marks, Image);
constexpr unsigned kNews = parts(Interval, Archive, MotionEnd);
constexpr unsigned kFile = parts(Target, Browse);

template <class Dialog>
bool edit(AppContext& context, DestinationSettings draft, QWidget* owner) {
    return Dialog(context, std::move(draft), owner).exec() == QDialog::Accepted;
}

constexpr DestinationForm kForms[] = {
    {picture, &T::pictureFile, kPicture | kFile, trySavingPicture},
    {video, &T::recordingFile, kFile | parts(Video, Archive, Marks, Image)},
    {videoDevice, &T::recordingFile, kFile | parts(Encoders, Archive)},
    {pictureWeb, &T::pictureFile, kPicture | parts(Streaming)},
    {sendMail, nullptr, kPicture | parts(Attach), nullptr, {&T::mailSettings, edit<MailDialog>}},
    {uploadFtp, &T::address, kPicture | parts(Target, Ftp), tryUpload},
    {uploadHttp, &T::address, kPicture | parts(Target, Http), tryUpload},
    {sendSms, nullptr, kNews, nullptr, {&T::smsSettings, edit<SmsDialog>}},
    {sendNetwork, nullptr, kNews, nullptr, {&T::messageSettings, editNetMessage}},
    {playMedia, &T::soundFile, kNews | kFile, tryPlaying},
    {runProgram, &T::command, kPicture | kFile, tryRunning},
    {showWindow, nullptr, kNews},
    {stamp, nullptr, parts(Image)},
    {sendSkype, nullptr, kNews, nullptr, {&T::messageSettings, editSkypeMessage}},
};
static_assert(hasAllLines(kForms, &DestinationForm::kind, DestinationKinds::all),
              "a kind of destination lacks its line in ui/destinationdialogs/destination_form.cpp");
constexpr DestinationForm kUnknown{{u""}, nullptr, 0};

}  // namespace

const DestinationForm& DestinationForm::of(const String& kind) {
    for (const DestinationForm& form : kForms)
        if (form.kind == kind) return form;
    return kUnknown;
}

std::span<const DestinationForm> DestinationForm::all() { return kForms; }

}  // namespace vardex

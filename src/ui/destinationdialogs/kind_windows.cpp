#include "ui/destinationdialogs/kind_windows.h"

#include "texts/destination_editor.h"
#include "ui/destinationdialogs/mail_dialog.h"
#include "ui/destinationdialogs/short_message_dialog.h"
#include "ui/destinationdialogs/sms_dialog.h"

namespace vardex {

template <class Dialog>
static bool edit(AppContext& context, ActionSettings draft, QWidget* owner) {
    return Dialog(context, std::move(draft), owner).exec() == QDialog::Accepted;
}

const std::vector<KindWindow>& kindWindows() {
    namespace T = DestinationEditorTexts;
    static const std::vector<KindWindow> windows{
        {ActionKinds::sendMail, T::mailSettings, edit<MailDialog>},
        {ActionKinds::sendSms, T::smsSettings, edit<SmsDialog>},
        {ActionKinds::sendNetwork, T::messageSettings, editNetMessage},
        {ActionKinds::sendSkype, T::messageSettings, editSkypeMessage},
    };
    return windows;
}

}  // namespace vardex

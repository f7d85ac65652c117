#include "ui/destinationdialogs/kind_windows.h"

#include "texts/destination_editor.h"
#include "ui/destinationdialogs/mail_dialog.h"
#include "ui/destinationdialogs/short_message_dialog.h"
#include "ui/destinationdialogs/sms_dialog.h"

namespace vardex {

template <class Dialog>
static bool edit(AppContext& context, DestinationSettings draft, QWidget* owner) {
    return Dialog(context, std::move(draft), owner).exec() == QDialog::Accepted;
}

const std::vector<KindWindow>& kindWindows() {
    namespace T = DestinationEditorTexts;
    static const std::vector<KindWindow> windows{
        {DestinationKinds::sendMail, T::mailSettings, edit<MailDialog>},
        {DestinationKinds::sendSms, T::smsSettings, edit<SmsDialog>},
        {DestinationKinds::sendNetwork, T::messageSettings, editNetMessage},
        {DestinationKinds::sendSkype, T::messageSettings, editSkypeMessage},
    };
    return windows;
}

}  // namespace vardex

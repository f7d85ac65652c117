#include "ui/destinationdialogs/short_message_dialog.h"

#include <QLineEdit>

#include "app/app_context.h"
#include "destinations/small_destinations.h"
#include "settings/message_settings.h"
#include "texts/message_settings.h"
#include "ui/destinationdialogs/try_sending.h"
#include "ui/widgets/form.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace T = MessageSettingsTexts;

ShortMessageDialog::ShortMessageDialog(Way way, const DestinationSettings& destination,
                                       QWidget* owner)
    : QDialog(owner),
      way_(std::move(way)),
      destination_(destination),
      to_(fields_.add(way_.to, new QLineEdit)),
      message_(fields_.add(way_.message, textBox(4))) {
    setTitle(this, way_.title);
    setHelpTopic(this, T::helpTopic);

    auto* form = new Form(this);
    form->addRow(paragraph(way_.hint));
    form->addRow(T::to, to_);
    form->addWideRow(T::message, message_);
    form->addRow(
        hbox({button(T::test, [this] { sendTest(); }), LayoutItem::space(), okCancelHelp(this)}));
    fields_.load(destination_);
}

bool ShortMessageDialog::checkOrTell() {
    if (isBlank(to_->text())) return refuse(to_, T::toMissing);
    if (isBlank(message_->toPlainText())) return refuse(message_, T::messageMissing);
    return true;
}

void ShortMessageDialog::accept() {
    if (!checkOrTell()) return;
    fields_.store(destination_);
    QDialog::accept();
}

void ShortMessageDialog::sendTest() {
    if (!checkOrTell()) return;
    const bool isSent =
        trySending(this, {T::sending, T::sent, T::sentCaption, T::failedCaption},
                   [this, to = to_->text(), message = message_->toPlainText().trimmed()](
                       const StopToken& stop) { return way_.send(to, message, stop); });
    if (isSent) focusButton(*this, QDialogButtonBox::Ok);
}

bool editNetMessage(AppContext& context, DestinationSettings destination, QWidget* owner) {
    const auto send = [processes = context.platform().processes](
                          const String& to, const String& message, const StopToken& stop) {
        return processes && NetMessageDestination::send(*processes, to, message, stop)
                   ? SendResult{SendResult::Outcome::Sent}
                   : SendResult{SendResult::Outcome::Refused, NetMessageTexts::failed};
    };
    return ShortMessageDialog({.title = NetMessageTexts::title,
                               .hint = NetMessageTexts::example,
                               .to = Keys::messageTo,
                               .message = Keys::message,
                               .send = send},
                              destination, owner)
               .exec() == QDialog::Accepted;
}

bool editSkypeMessage(AppContext&, DestinationSettings destination, QWidget* owner) {
    const auto send = [](const String&, const String&, const StopToken&) {
        return SendResult{SendResult::Outcome::Refused, SkypeTexts::failed};
    };
    return ShortMessageDialog({.title = SkypeTexts::title,
                               .hint = SkypeTexts::explanation,
                               .to = Keys::skypeTo,
                               .message = Keys::skypeText,
                               .send = send},
                              destination, owner)
               .exec() == QDialog::Accepted;
}

}  // namespace vardex

#include "ui/mainwindow/about_dialog.h"

#include <QDate>
#include <QLocale>

#include "runtime/version.h"
#include "texts/about.h"
#include "texts/common_texts.h"
#include "ui/framework/help.h"
#include "ui/framework/message_box.h"
#include "ui/mainwindow/mail_direct_dialog.h"
#include "ui/mainwindow/program_icon.h"

namespace vardex {

namespace {
using Id = AboutDialog::Id;

constexpr ControlTemplate kControls[] = {
    {Id::HeaderIcon, ControlKind::Custom, {12, 12, 40, 40}},
    {Id::VersionLabel, ControlKind::Label, {64, 16, 216, 10}},
    {Id::LegalLabel, ControlKind::Label, {64, 32, 216, 10}, AboutTexts::legalLine},
    {Id::DescriptionLabel, ControlKind::Label, {12, 64, 268, 48}, AboutTexts::description},
    {Id::EmailButton, ControlKind::Button, {12, 122, 76, 14}, AboutTexts::sendEmailCaption},
    {Id::DirectButton, ControlKind::Button, {92, 122, 76, 14}, AboutTexts::sendDirectlyCaption},
    {Id::OkButton, ControlKind::Button, {228, 122, 52, 14}, CommonTexts::ok, Style::Default},
};
constexpr DialogTemplate kLayout{.id = 107,
                                 .width = 292,
                                 .height = 146,
                                 .controls = kControls,
                                 .title = AboutTexts::title,
                                 .helpTopic = AboutTexts::helpTopic};
}  // namespace

AboutDialog::AboutDialog() : Dialog(kLayout) {
    icon_.setImage(programIcon().pixmap(128).toImage());
    for (const int id : {int(OkButton), EndCodes::cancel})
        on(Msg::Clicked, id, [this] { end(EndCodes::ok); });
    on(Msg::Clicked, EmailButton, [] { Help::composeMail(AboutTexts::supportAddress, {}, {}); });
    on(Msg::Clicked, DirectButton, [this] { sendDirectly(); });
}

void AboutDialog::applyTexts() {
    Dialog::applyTexts();
    // The compiler writes "Dec 24 2026", with a blank before a single digit.
    const QDate built = QLocale::c().toDate(String::fromUtf8(buildDate()).simplified(),
                                            QStringLiteral("MMM d yyyy"));
    version_.setText(AboutTexts::versionText().arg(String::fromUtf8(programVersion()),
                                                   built.toString(Qt::ISODate)));
}

void AboutDialog::sendDirectly() {
    if (MailDirectDialog().showModal(this) != EndCodes::ok) return;
    showMessage(this, {.text = AboutTexts::sentText,
                       .caption = AboutTexts::sentCaption,
                       .icon = MessageBox::Icon::Information});
}

}  // namespace vardex

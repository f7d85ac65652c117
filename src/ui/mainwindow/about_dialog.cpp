#include "ui/mainwindow/about_dialog.h"

#include <QDate>
#include <QLocale>

#include "net/service_addresses.h"
#include "runtime/version.h"
#include "texts/about.h"
#include "texts/common_texts.h"
#include "ui/mainwindow/mail_direct_dialog.h"
#include "ui/mainwindow/program_icon.h"
#include "ui/widgets/form.h"
#include "ui/widgets/help.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace {

QLabel* versionLabel() {
    auto* label = new QLabel;
    keepTranslated(label, [label] {
        label->setText(AboutTexts::versionText(String::fromUtf8(programVersion()),
                                               String::fromUtf8(buildDate())));
    });
    return label;
}

QLabel* iconLabel(int side) {
    auto* label = new QLabel;
    label->setPixmap(programIcon().pixmap(side));
    label->setAccessibleName(programName);
    return label;
}

}  // namespace

AboutDialog::AboutDialog(QWidget* owner) : QDialog(owner) {
    setTitle(this, AboutTexts::title);
    setHelpTopic(this, AboutTexts::helpTopic);

    auto* email = button(AboutTexts::sendEmailCaption,
                         [] { Help::composeMail(AboutTexts::supportAddress, {}, {}); });
    auto* direct = button(AboutTexts::sendDirectlyCaption, [this] { sendDirectly(); });
    auto* close = button(CommonTexts::ok, [this] { accept(); });
    close->setDefault(true);

    auto* facts = vbox(
        {LayoutItem::space(), versionLabel(), label(AboutTexts::legalLine), LayoutItem::space()});
    QBoxLayout* all = vbox({hbox({iconLabel(4 * fontMetrics().height()), {facts, 1}}),
                            paragraph(AboutTexts::description),
                            hbox({email, direct, LayoutItem::space(), close})});
    all->setSpacing(fontMetrics().height());
    setLayout(all);

    // Only ways that reach somebody.
    if (!ServiceAddresses::exists(u"mailto://"_s + AboutTexts::supportAddress)) email->hide();
    if (!ServiceAddresses::exists(ServiceAddresses::current().makers)) direct->hide();
}

void AboutDialog::sendDirectly() {
    if (MailDirectDialog(this).exec() != Accepted) return;
    showMessage(this, {.text = AboutTexts::sentText,
                       .title = AboutTexts::sentCaption,
                       .icon = QMessageBox::Information});
}

}  // namespace vardex

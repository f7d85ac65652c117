#include "ui/destinationdialogs/mail_dialog.h"

#include <QSpinBox>
#include <QTest>
#include <algorithm>

#include "destination_world.h"
#include "settings/window_states.h"
#include "support/person.h"
#include "support/scripted_peer.h"
#include "texts/common_texts.h"
#include "texts/mail_settings.h"
#include "ui/widgets/message_box.h"

namespace vardex {
namespace {

namespace T = MailSettingsTexts;

class MailDialogTest : public DestinationWorld {
protected:
    MailDialogTest() {
        answerMessagesWith([this](const Message& message) {
            told.append(message.text);
            return QMessageBox::Ok;
        });
        mail.setMailFrom({});  // a new one
        mail.setMailTo({});
    }
    ~MailDialogTest() override { answerMessagesWith({}); }

    static void writeLetter(QWidget& window) {
        typeInto(window, T::from, u"home@example.org"_s);
        typeInto(window, T::to, u"ann@example.org"_s);
        typeInto(window, T::content, u"\nTwo lines\nof it \n"_s);
    }

    StringList told;
    MailSettings mail{completeDestinationOf(DestinationKinds::sendMail)};
};

TEST_F(MailDialogTest, StoresAtOkOnlyButRemembersAlways) {
    const SettingsNode before = mail.clone();
    {
        MailDialog dialog(context, DestinationSettings(mail), nullptr);
        dialog.show();
        writeLetter(dialog);
        typeInto(dialog, T::smtpServer, u"smtp.example.org"_s);
        typeInto(dialog, T::login, u"home"_s);
        typeInto(dialog, T::password, u"secret"_s);
        click(dialog, CommonTexts::cancel);
    }
    EXPECT_TRUE(mail.isDeepEqual(before));
    {
        MailSettings direct(completeDestinationOf(DestinationKinds::sendMail));
        direct.setMailFrom(u"home@example.org"_s);
        direct.setMailTo(u"ann@example.org"_s);
        MailDialog dialog(context, DestinationSettings(direct), nullptr);
        dialog.show();
        click(dialog, CommonTexts::cancel);
    }

    MailDialog dialog(context, DestinationSettings(mail), nullptr);
    dialog.show();
    EXPECT_EQ(fieldOf<QLineEdit>(dialog, T::smtpServer).text(), u"smtp.example.org"_s)
        << "the one without a provider does not forget it";
    click(dialog, CommonTexts::ok);
    EXPECT_EQ(told.takeLast(), T::contentMissing());
    typeInto(dialog, T::content, u"\nTwo lines\nof it \n"_s);
    click(dialog, CommonTexts::ok);
    EXPECT_EQ(told.takeLast(), T::passwordMissing());
    typeInto(dialog, T::to, u"ann@example.org, bob@example.org"_s);
    click(dialog, CommonTexts::ok);
    EXPECT_EQ(told.takeLast(), T::toSeveral());
    typeInto(dialog, T::to, u"ann@example.org"_s);
    typeInto(dialog, T::password, u"secret"_s);
    click(dialog, CommonTexts::ok);
    EXPECT_EQ(dialog.result(), QDialog::Accepted);
    EXPECT_EQ(mail.mailTo(), u"ann@example.org"_s);
    EXPECT_EQ(mail.mailText(), u"Two lines\nof it"_s);
    EXPECT_EQ(mail.smtpPassword(), u"secret"_s);
    EXPECT_TRUE(mail.smtpUse() && mail.smtpAuth() && !mail.pop3Use() && mail.mailTls());
    EXPECT_EQ(mail.smtpPort(), 465);
}

TEST_F(MailDialogTest, ACompleteOneTakesNothingFromTheLast) {
    context.settings().windowState(WindowStateNames::mailDefaults).setFlag(Keys::smtpUse, true);
    mail.setMailFrom(u"home@example.org"_s);
    mail.setMailTo(u"ann@example.org"_s);
    mail.setMailText(u"Motion"_s);
    const SettingsNode before = mail.clone();
    MailDialog dialog(context, DestinationSettings(mail), nullptr);
    dialog.show();
    click(dialog, CommonTexts::ok);
    EXPECT_TRUE(mail.isDeepEqual(before));
}

TEST_F(MailDialogTest, EncryptionChangesOnlyAUsualPort) {
    MailDialog dialog(context, DestinationSettings(mail), nullptr);
    dialog.show();
    const QList<QSpinBox*> numbers = dialog.findChildren<QSpinBox*>();
    EXPECT_EQ(std::ranges::count(numbers, 995, &QSpinBox::value), 1) << "the usual one for POP3";
    click(dialog, T::tls);
    auto& port = fieldOf<QSpinBox>(dialog, T::port);
    for (const auto& [open, encrypted] : {std::pair{25, 465}, {2525, 2525}}) {
        port.setValue(open);
        click(dialog, T::tls);
        EXPECT_EQ(port.value(), encrypted);
        click(dialog, T::tls);
        EXPECT_EQ(port.value(), open);
    }
}

TEST_F(MailDialogTest, ATestTellsWhatTheServerSaysAndStoresNothing) {
    const ScriptedPeer server(
        {{send("554 Not from there\r\n"), hangUp()},
         {send("220 a\r\n"), expect("EHLO"), send("250 a\r\n"), expect("AUTH"), send("334 a\r\n"),
          expect("\r\n"), send("334 a\r\n"), expect("\r\n"), send("535 Wrong\r\n"), hold()},
         {send("220 a\r\n"), expect("EHLO"), send("250 a\r\n"), expect("AUTH"), send("235 a\r\n"),
          expect("\r\n"), send("235 a\r\n"), expect("\r\n"), send("235 a\r\n"), expect("MAIL"),
          send("250 a\r\n"), expect("RCPT"), send("250 a\r\n"), expect("DATA"), send("354 a\r\n"),
          expect("\r\n.\r\n"), send("250 a\r\n"), hold()}});
    MailDialog dialog(context, DestinationSettings(mail), nullptr);
    dialog.show();
    writeLetter(dialog);
    click(dialog, T::useLogin);
    click(dialog, T::tls);
    typeInto(dialog, T::smtpServer, u"127.0.0.1"_s);
    typeInto(dialog, T::port, String::number(server.port()));
    click(dialog, T::test);
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains(u"Not from there"_s)) << told[0].toStdString();
    EXPECT_EQ(mail.mailTo(), String());

    click(dialog, T::useLogin);
    typeInto(dialog, T::login, u"home"_s);
    typeInto(dialog, T::password, u"wrong"_s);
    click(dialog, T::test);
    ASSERT_EQ(told.size(), 2);
    EXPECT_TRUE(told[1].contains(u"Wrong"_s)) << told[1].toStdString();
    QTest::keyClicks(dialog.focusWidget(), u"right"_s);
    EXPECT_EQ(fieldOf<QLineEdit>(dialog, T::password).text(), u"right"_s);
    click(dialog, T::test);
    EXPECT_EQ(told.value(2), T::sent());
    EXPECT_EQ(dialog.focusWidget(), &fieldOf(dialog, CommonTexts::ok));
    click(dialog, CommonTexts::ok);
    EXPECT_EQ(mail.smtpPort(), server.port());
}

}  // namespace
}  // namespace vardex

#include "ui/mainwindow/password_dialog.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include "runtime/password.h"
#include "support/person.h"
#include "support/wait_until.h"
#include "texts/common_texts.h"
#include "texts/password.h"
#include "ui/widgets/message_box.h"

namespace vardex {
namespace {

TEST(PasswordDialog, LetsOnlyThePasswordIn) {
    EXPECT_TRUE(PasswordDialog::run(u""_s));
    const String stored = hashPassword(u"Sésame"_s);

    whenModal(PasswordTexts::title, [](QWidget& window) {
        typeInto(window, PasswordTexts::prompt, u"Sésame"_s);
        click(window, CommonTexts::ok);
    });
    EXPECT_TRUE(PasswordDialog::run(stored));

    whenModal(PasswordTexts::title, [](QWidget& window) { window.close(); });
    EXPECT_FALSE(PasswordDialog::run(stored));
}

TEST(PasswordDialog, PausesAfterAWrongEntryAndEndsWithTheFifth) {
    int messages = 0;
    answerMessagesWith([&](const Message&) {
        ++messages;
        return QMessageBox::Ok;
    });
    whenModal(PasswordTexts::title, [&](QWidget& window) {
        auto& ok = fieldOf<QPushButton>(window, CommonTexts::ok);
        for (int entry = 1; entry <= 5; ++entry) {
            ASSERT_TRUE(waitUntil([&] { return window.focusWidget() != nullptr; }));
            const String typed = entry % 2 ? u"RIGHT"_s : u"wrong"_s;
            QTest::keyClicks(window.focusWidget(), typed);
            EXPECT_EQ(fieldOf<QLineEdit>(window, PasswordTexts::prompt).text(), typed);
            ASSERT_TRUE(waitUntil([&] { return ok.isEnabled(); }));
            click(window, CommonTexts::ok);
            EXPECT_FALSE(ok.isEnabled());
            EXPECT_EQ(messages, entry);
        }
    });
    EXPECT_EQ(PasswordDialog(nullptr, hashPassword(u"right"_s), Milliseconds(1)).exec(),
              QDialog::Rejected);
    answerMessagesWith({});
}

}  // namespace
}  // namespace vardex

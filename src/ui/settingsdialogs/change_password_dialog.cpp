#include "ui/settingsdialogs/change_password_dialog.h"

#include <QDialog>
#include <QLineEdit>

#include "runtime/password.h"
#include "texts/change_password.h"
#include "texts/password.h"
#include "ui/widgets/form.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace T = ChangePasswordTexts;

namespace {

class ChangePasswordDialog : public QDialog {
public:
    ChangePasswordDialog(const String& stored, SettingsNode state, QWidget* owner);
    void accept() override;
    void done(int result) override;
    String newPassword() const { return new_->text(); }

private:
    const String stored_;
    SettingsNode state_;
    QLineEdit* old_ = new QLineEdit;
    QLineEdit* new_ = new QLineEdit;
    QLineEdit* repeated_ = new QLineEdit;
};

ChangePasswordDialog::ChangePasswordDialog(const String& stored, SettingsNode state, QWidget* owner)
    : QDialog(owner), stored_(stored), state_(std::move(state)) {
    setTitle(this, T::title);
    setHelpTopic(this, T::helpTopic);
    for (QLineEdit* edit : {old_, new_, repeated_}) edit->setEchoMode(QLineEdit::Password);
    old_->setEnabled(!stored.isEmpty());

    auto* form = new Form;
    form->addRow(T::oldPassword, old_);
    form->addRow(T::newPassword, new_);
    form->addRow(T::repeated, repeated_);
    setLayout(
        vbox({heading(HeaderPicture::Lock, T::title), form, paragraph(T::note), okCancel(this)}));
    restorePlacement(*this, state_.attribute(Keys::rect));
}

void ChangePasswordDialog::accept() {
    if (new_->text() != repeated_->text()) {
        refuse(repeated_, T::different);
        return repeated_->selectAll();
    }
    if (passwordMatches(old_->text(), stored_)) return QDialog::accept();
    showMessage(this, {.text = PasswordTexts::wrongPassword,
                       .title = PasswordTexts::wrongPasswordCaption,
                       .icon = QMessageBox::Critical});
    old_->setFocus();
    old_->selectAll();
}

void ChangePasswordDialog::done(int result) {
    state_.setAttribute(Keys::rect, placementOf(*this));
    QDialog::done(result);
}

}  // namespace

std::optional<String> askNewPassword(const String& stored, SettingsNode state, QWidget* owner) {
    ChangePasswordDialog dialog(stored, std::move(state), owner);
    if (dialog.exec() != QDialog::Accepted) return std::nullopt;
    return hashPassword(dialog.newPassword());
}

}  // namespace vardex

#include "ui/settingsdialogs/dynamic_address_dialog.h"

#include "app/app_context.h"
#include "app/dynamic_address.h"
#include "app/web_access.h"
#include "net/local_network.h"
#include "settings/web_settings.h"
#include "texts/dynamic_address.h"
#include "ui/widgets/form.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"
#include "webserver/web_server.h"

namespace vardex {

namespace T = DynamicAddressTexts;

DynamicAddressDialog::DynamicAddressDialog(AppContext& context, QWidget* owner,
                                           AddressService service)
    : QDialog(owner), context_(context), service_(std::move(service)) {
    setTitle(this, T::title);
    setHelpTopic(this, T::helpTopic);
    QGroupBox* account = groupBox(T::account, makeAccount());
    account->setEnabled(service_.exists());
    QLabel* now = paragraph(T::off);
    QDialogButtonBox* buttons = okCancelHelp(this);
    setLayout(vbox({heading(HeaderPicture::Globe, T::title), paragraph(T::hint), account, now,
                    paragraph(T::everybodySees), buttons}));
    // With nothing to fill in, some desktops would begin on "Help".
    if (!account->isEnabled()) buttons->button(QDialogButtonBox::Ok)->setFocus();
    fields_.load(context.settings().ipRegistrationSettings());
    followAccount();

    keepTranslated(now, [this, now] { now->setText(state()); });
    connect(&clock_, &QTimer::timeout, now, [this, now] { now->setText(state()); });
    clock_.start(500);
}

QLayout* DynamicAddressDialog::makeAccount() {
    login_ = fields_.add(Keys::login, new QLineEdit);
    password_ = fields_.add(Keys::password, new QLineEdit);
    password_->setEchoMode(QLineEdit::Password);
    address_ = fields_.add(Keys::url, new QLineEdit);
    address_->setReadOnly(true);
    isOn_ = fields_.add(Keys::enabled, checkBox(T::isOn));
    connect(login_, &QLineEdit::textChanged, this, [this](const String& login) {
        address_->setText(login.isEmpty() ? String() : service_.personalPage(login));
        followAccount();
    });
    connect(password_, &QLineEdit::textChanged, this, [this] { followAccount(); });

    auto* form = new Form;
    form->addRow(T::login, login_);
    form->addRow(T::password, password_);
    form->addRow(hbox({button(T::createAccount, [this] { createAccount(); }),
                       {paragraph(T::accountHint, 40), 1}}));
    form->addRow(T::address, address_);
    form->addRow(isOn_);
    return form;
}

void DynamicAddressDialog::followAccount() {
    isOn_->setEnabled(!login_->text().isEmpty() && !password_->text().isEmpty());
}

String DynamicAddressDialog::state() const {
    using State = DynamicAddress::State;
    if (!service_.exists()) return T::noService;
    const DynamicAddress::Report report = context_.dynamicAddress().report();
    switch (report.state) {
        case State::Trying:
            return T::trying;
        case State::Registered:
            return T::registered(report.text);
        case State::Failing:
            return T::failing(report.text.left(300));
        case State::Off:
            break;
    }
    const bool isWanted = context_.settings().ipRegistrationSettings().isEnabled();
    return isWanted && context_.webServer().boundPort() == 0 ? T::webServerOff : T::off;
}

void DynamicAddressDialog::createAccount() {
    const bool hasAccount = !login_->text().isEmpty() || !password_->text().isEmpty();
    if (hasAccount && !askUser(this, T::replaceAccount)) return;
    Credentials account;
    SendResult result;
    if (!runWithProgress(this, {T::creating, T::title}, [&](const StopToken& stop) {
            result = service_.createAccount(account, stop);
        }))
        return;  // cancelled
    if (!result.isSent()) {
        showMessage(this, {.text = T::notCreated(result.text),
                           .title = T::notCreatedCaption,
                           .icon = QMessageBox::Warning});
        return;
    }
    login_->setText(account.user);
    password_->setText(account.password);
    isOn_->setChecked(true);
    store();
    showMessage(this, {.text = T::created, .title = T::createdCaption});
    if (!LocalNetwork::addresses(LocalNetwork::Which::PublicOnly).isEmpty()) return;
    showMessage(this, {.text = T::behindRouter(String::number(context_.webAccess().port())),
                       .title = T::behindRouterCaption});
}

void DynamicAddressDialog::store() {
    if (fields_.store(context_.settings().ipRegistrationSettings()))
        context_.applyUserChangesExceptSources(AppContext::Save::Yes);
}

void DynamicAddressDialog::accept() {
    store();
    QDialog::accept();
}

}  // namespace vardex

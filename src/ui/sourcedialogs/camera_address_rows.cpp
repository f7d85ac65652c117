#include "ui/sourcedialogs/camera_address_rows.h"

#include <QApplication>

#include "app/camera_search.h"
#include "capture/network/network_camera_source.h"
#include "net/camera_keys.h"
#include "net/local_network.h"
#include "texts/source_kinds.h"
#include "texts/source_settings.h"
#include "texts/source_state.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"
#include "ui/widgets/translated.h"

namespace vardex {

namespace T = SourceSettingsTexts;

CameraAddressRows::CameraAddressRows()
    : trust_(button(T::trustCamera, [this] {
          CameraKeys::all().acceptRefused(Url(address()));
          showTrust();
      })) {
    password_->setEchoMode(QLineEdit::Password);
    QObject::connect(address_, &QLineEdit::textEdited, address_, [this] {
        const Url typed(completeCameraUrl(address_->text()));
        if (!typed.user().isEmpty() && typed.password().isEmpty()) isLoginBegun_ = true;
        onEdited();
    });
    for (QLineEdit* edit : {login_, password_})
        QObject::connect(edit, &QLineEdit::textEdited, edit, [this] {
            isLoginBegun_ = true;
            onEdited();
        });
    // A password that is typed into its own field afterwards must count.
    QObject::connect(address_, &QLineEdit::editingFinished, address_, [this] {
        if (!Url(completeCameraUrl(address_->text())).user().isEmpty()) setAddress(address());
    });
    // Not when the user only looks for the password in another window.
    QObject::connect(qApp, &QApplication::focusChanged, password_,
                     [this](const QWidget* left, const QWidget* next) {
                         if (left != password_ || !next || !(isLoginBegun_ || isLoginBegun()))
                             return;
                         isLoginBegun_ = false;
                         loginHost_ = Url(address()).host();
                         onEdited();
                     });
}

std::vector<QWidget*> CameraAddressRows::addTo(Form& form, Help help) {
    form_ = &form;
    std::vector<QWidget*> fields{address_, login_, password_};
    form.addRow(T::address, address_);
    form.addRow(T::login, login_);
    form.addRow(T::password, password_);
    if (help == Help::Yes) {
        QLabel* text = paragraph(T::addressHelp, 36);
        keepTranslated(text, [text] {
            text->setText(T::addressHelp(SourceKindTexts::labels(SourceKinds::networkFound)));
        });
        form.addRow(text);
        fields.push_back(text);
    }
    form.addRow(trust_);
    return fields;
}

void CameraAddressRows::setAddress(const String& address) {
    const Url url(address);
    const Credentials login = url.login();
    login_->setText(login.user);
    password_->setText(login.password);
    address_->setText(url.user().isEmpty() ? address : url.withLogin({}).text());
    loginHost_ = url.host();
}

String CameraAddressRows::address() const {
    const String address = completeCameraUrl(address_->text());
    const Url url(address);
    Credentials login = url.login();
    if (login.user.isEmpty()) login = {login_->text().trimmed(), {}};
    if (login.password.isEmpty()) login.password = password_->text();
    const bool hasLogin = !url.scheme().isEmpty() && !login.user.isEmpty();
    return hasLogin ? url.withLogin(login).text() : address;
}

bool CameraAddressRows::isLoginBegun() const {
    const Url typed(completeCameraUrl(address_->text()));
    const bool isForAnother = typed.user().isEmpty() && !loginHost_.isEmpty() &&
                              !equalNoCase(typed.host(), loginHost_) &&
                              !LocalNetwork::isInHouse(typed.host());
    return (isLoginBegun_ || isForAnother) && !Url(address()).user().isEmpty();
}

bool CameraAddressRows::isPlaceMissing() const {
    const Url camera(address());
    const String place = camera.requestTarget();
    return camera.isWeb() && !camera.host().isEmpty() && (place.isEmpty() || place == u'/');
}

bool CameraAddressRows::findPictures(const String& name) {
    if (!isPlaceMissing()) return true;
    const Url camera(address());
    const bool isRoot = !camera.requestTarget().isEmpty();
    PicturePlace found;
    const auto look = [&](const StopToken& stop) { found = vardex::findPictures(camera, stop); };
    if (!runWithProgress(address_->window(), {T::findingPictures, name}, look)) return false;
    if (!found.url.isEmpty()) {
        setAddress(found.url);
        return true;
    }
    if (found.isLogInRefused) {
        if (camera.user().isEmpty()) return refuse(login_, SourceStateTexts::loginMissing);
        refuse(password_, T::logInRefused);
        password_->selectAll();
        return false;
    }
    refuse(address_, found.isResponding ? T::noPictures : T::notResponding);
    return isRoot;  // some cameras do have their pictures there
}

void CameraAddressRows::showTrust() {
    form_->setRowVisible(trust_,
                         !address_->isHidden() && CameraKeys::all().isRefused(Url(address())));
}

}  // namespace vardex

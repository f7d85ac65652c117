#pragma once

#include <QLineEdit>
#include <QPushButton>

#include "ui/widgets/form.h"

namespace vardex {

/// The rows of a form for a network camera's address, user name and password, which the settings
/// hold in one address.
class CameraAddressRows {
public:
    CameraAddressRows();
    void addTo(Form& form);
    /// Somebody has changed one of them.
    std::function<void()> onEdited;

    enum class Shown { No, Fields, FieldsAndHelp };
    void show(Shown shown);

    void setAddress(const String& address);
    String address() const;
    /// Whether the camera may be asked: an address that is only half there gets no log-in, and no
    /// camera gets one without its password while somebody is on the way to that field, since many
    /// count wrong ones.
    bool isComplete() const;
    /// Whoever knows only the camera's host has its usual places asked. False: people were told
    /// what is missing. `name` is the camera's.
    bool findPictures(const String& name);
    /// The button that trusts the camera is there while it shows a certificate that is not known.
    void showTrust();

    QWidget* addressField() const { return address_; }
    QWidget* loginField() const { return login_; }

private:
    Form* form_ = nullptr;
    QLineEdit *address_ = new QLineEdit, *login_ = new QLineEdit, *password_ = new QLineEdit;
    QLabel* help_;
    QPushButton* trust_;
};

}  // namespace vardex

#pragma once

#include <QDialog>

#include "runtime/datetime.h"

class QLineEdit;
class QPushButton;

namespace vardex {

/// Asks for the password that protects the program's window. Each wrong one doubles the pause; the
/// fifth closes the dialog.
class PasswordDialog : public QDialog {
public:
    /// True when the user knew the password, or when there is none (see runtime/password.h).
    static bool run(const String& storedPassword, QWidget* owner = nullptr);

    PasswordDialog(QWidget* owner, const String& storedPassword, Milliseconds firstPause);
    void accept() override;

private:
    const String stored_;
    Milliseconds pause_;
    int wrongEntries_ = 0;
    QLineEdit* password_;
    QPushButton* ok_;
};

}  // namespace vardex

#pragma once

#include "ui/framework/controls.h"
#include "ui/framework/picture_control.h"
#include "ui/framework/timer_window.h"

namespace vardex {
inline namespace framework {

/// Asks for the password that protects the program's window. Each wrong one costs twice the time of
/// the one before; the fifth closes the dialog.
class PasswordDialog : public Dialog {
public:
    enum Id {
        HeaderIcon = 1048,
        PasswordEdit = 1049,
        OkButton = 1063,
        CancelButton = 1064,
        PromptLabel = 1065,
    };

    /// True when the user knew the password, or when there is none (see runtime/password.h).
    static bool run(const String& storedPassword, Window* owner = nullptr);

    PasswordDialog(const String& storedPassword, Milliseconds firstPause);

protected:
    void afterClose() override { end(EndCodes::cancel); }

private:
    void onOk();

    const String stored_;
    Milliseconds pause_;
    int wrongEntries_ = 0;
    PictureControl icon_{*this, HeaderIcon, HeaderPicture::Lock};
    EditControl password_{*this, PasswordEdit};
    Control ok_{*this, OkButton};
    TimerWindow pauseTimer_{*this};
};

}  // namespace framework
}  // namespace vardex

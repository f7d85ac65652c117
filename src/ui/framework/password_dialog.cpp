#include "ui/framework/password_dialog.h"

#include "runtime/password.h"
#include "texts/common_texts.h"
#include "texts/password.h"
#include "ui/framework/message_box.h"

namespace vardex {
inline namespace framework {

namespace {
using Id = PasswordDialog::Id;

constexpr int kMostWrongEntries = 5;

constexpr ControlTemplate controls[] = {
    {Id::HeaderIcon, ControlKind::Custom, {10, 10, 42, 36}},
    {Id::PromptLabel, ControlKind::Label, {62, 12, 138, 9}, PasswordTexts::prompt},
    {Id::PasswordEdit, ControlKind::Edit, {62, 26, 138, 13}, {}, Style::Password},
    {Id::OkButton, ControlKind::Button, {92, 54, 52, 14}, CommonTexts::ok, Style::Default},
    {Id::CancelButton, ControlKind::Button, {148, 54, 52, 14}, CommonTexts::cancel},
};
constexpr DialogTemplate layout{
    .id = 108, .width = 210, .height = 76, .controls = controls, .title = PasswordTexts::title};
}  // namespace

bool PasswordDialog::run(const String& storedPassword, Window* owner) {
    return storedPassword.isEmpty() ||
           PasswordDialog(storedPassword, Milliseconds(1000)).showModal(owner) == EndCodes::ok;
}

PasswordDialog::PasswordDialog(const String& storedPassword, Milliseconds firstPause)
    : Dialog(layout), stored_(storedPassword), pause_(firstPause) {
    on(Msg::Clicked, OkButton, [this] { onOk(); });
    on(Msg::Clicked, CancelButton, [this] { end(EndCodes::cancel); });
    on(pauseTimer_, [this] {
        pauseTimer_.stop();
        ok_.setEnabled(true);
    });
}

void PasswordDialog::onOk() {
    if (passwordMatches(password_.text(), stored_)) return end(EndCodes::ok);
    ok_.disable();
    showMessage(this, {.text = PasswordTexts::wrongPassword,
                       .caption = PasswordTexts::wrongPasswordCaption,
                       .icon = MessageBox::Icon::Error});
    if (++wrongEntries_ == kMostWrongEntries) return end(EndCodes::cancel);
    password_.selectAll();
    pauseTimer_.start(static_cast<int>(pause_.count()));
    pause_ *= 2;
}

}  // namespace framework
}  // namespace vardex

#include "ui/framework/update_progress_dialog.h"

#include "runtime/datetime.h"
#include "texts/common_texts.h"

namespace vardex {
inline namespace framework {

namespace {
using Id = UpdateProgressDialog::Id;

constexpr ControlTemplate controls[] = {
    {Id::HeadingLabel, ControlKind::Label, {12, 12, 236, 18}},
    {Id::Bar, ControlKind::ProgressBar, {12, 34, 236, 10}},
    {Id::ProgressLabel, ControlKind::Label, {12, 50, 236, 18}},
    {Id::SpeedLabel, ControlKind::Label, {12, 69, 236, 9}},
    {Id::CancelButton, ControlKind::Button, {103, 86, 54, 14}, CommonTexts::cancel},
};
constexpr DialogTemplate layout{.id = 12003, .width = 260, .height = 108, .controls = controls};
}  // namespace

bool UpdateProgressDialog::run(Window* owner, const TransferSource& job, const String& heading,
                               const String& caption) {
    return UpdateProgressDialog(job, heading, caption).showModal(owner) == EndCodes::ok;
}

UpdateProgressDialog::UpdateProgressDialog(const TransferSource& job, const String& heading,
                                           const String& caption)
    : Dialog(layout), job_(job), heading_(heading), caption_(caption) {
    on(Msg::Clicked, CancelButton, [this] { end(EndCodes::cancel); });
    on(timer_, [this] { onTick(); });
}

void UpdateProgressDialog::applyTexts() {
    Dialog::applyTexts();
    setTitle(caption_);
    Control(*this, HeadingLabel).setText(heading_);
}

void UpdateProgressDialog::onTick() {
    const int percent = job_.percent();
    if (percent >= 100) return end(EndCodes::ok);
    const auto view = figures_.step(percent, job_.totalBytes(), tickMs());
    if (!view) return;
    ProgressBar(*this, Bar).setPosition(view->percent);
    Control(*this, ProgressLabel).setText(view->progress);
    Control(*this, SpeedLabel).setText(view->speed);
}

}  // namespace framework
}  // namespace vardex

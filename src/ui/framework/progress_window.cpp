#include "ui/framework/progress_window.h"

#include "texts/common_texts.h"

namespace vardex {
inline namespace framework {

namespace {
enum Id { CancelButton = EndCodes::cancel, MessageLabel = 101, Bar = 102 };

constexpr ControlTemplate controls[] = {
    {MessageLabel, ControlKind::Label, {12, 12, 216, 18}},
    {Bar, ControlKind::ProgressBar, {12, 34, 216, 10}},
    {CancelButton, ControlKind::Button, {93, 52, 54, 14}},
};
constexpr DialogTemplate layout{.id = 113, .width = 240, .height = 76, .controls = controls};

constexpr int kPeriodMs = 100;
}  // namespace

bool ProgressWindow::run(Window* owner, const ProgressSource& source, const Texts& texts) {
    return ProgressWindow(source, texts).showModal(owner) == EndCodes::ok;
}

ProgressWindow::ProgressWindow(const ProgressSource& source, const Texts& texts)
    : Dialog(layout), source_(source), texts_(texts) {
    on(Msg::Clicked, CancelButton, [this] { end(EndCodes::cancel); });
    on(timer_, [this] { onTick(); });
}

void ProgressWindow::applyTexts() {
    setTitle(texts_.caption);
    Control(*this, MessageLabel).setText(texts_.message);
    Control(*this, CancelButton).setText(texts_.button);
    Control(*this, CancelButton).show(!texts_.button.isEmpty());
}

void ProgressWindow::initialise() {
    onTick();
    timer_.start(kPeriodMs);
}

void ProgressWindow::onTick() {
    const int percent = source_.percent();
    ProgressBar(*this, Bar).setPosition(percent);
    if (percent >= 100) end(EndCodes::ok);
}

}  // namespace framework
}  // namespace vardex

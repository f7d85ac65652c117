#include "ui/destinationdialogs/try_sending.h"

#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"

namespace vardex {

void trySending(QWidget* owner, const SendingTexts& texts,
                const std::function<SendResult(const StopToken&)>& send) {
    SendResult result;
    const ProgressTexts progress{.message = texts.underWay, .title = DialogTexts::messageCaption};
    if (!runWithProgress(owner, progress, [&](const StopToken& stop) { result = send(stop); }))
        return;  // cancelled
    if (result.isSent())
        showMessage(owner, {.text = texts.sent, .title = texts.sentCaption});
    else
        showMessage(
            owner,
            {.text = result.text, .title = texts.failedCaption, .icon = QMessageBox::Warning});
}

}  // namespace vardex

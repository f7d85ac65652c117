#include "ui/destinationdialogs/try_sending.h"

#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"

namespace vardex {

bool trySending(QWidget* owner, const TrialTexts& texts,
                const std::function<SendResult(const StopToken&)>& send) {
    SendResult result;
    const ProgressTexts progress{.message = texts.underWay, .title = programName};
    if (!runWithProgress(owner, progress, [&](const StopToken& stop) { result = send(stop); }))
        return false;  // cancelled
    constexpr int kMostOfAnswer = 200;
    const String answer = result.text.left(kMostOfAnswer);
    if (result.isSent())
        showMessage(owner,
                    {.text = answer.isEmpty() ? texts.sent() : texts.sent() + u"\n\n"_s + answer,
                     .title = texts.sentCaption});
    else
        showMessage(
            owner,
            {.text = result.text, .title = texts.failedCaption, .icon = QMessageBox::Warning});
    if (result.outcome == SendResult::Outcome::LoginRefused) selectPassword(owner);
    return result.isSent();
}

}  // namespace vardex

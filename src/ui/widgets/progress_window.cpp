#include "ui/widgets/progress_window.h"

#include "runtime/job.h"
#include "ui/widgets/progress_dialog.h"
#include "ui/widgets/windows.h"

namespace vardex {

bool showProgress(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts,
                  std::function<void()> stop, Milliseconds patience) {
    return isAttended() &&
           ProgressDialog(owner, job, texts, std::move(stop), patience).exec() == QDialog::Accepted;
}

bool runWithProgress(QWidget* owner, const ProgressTexts& texts,
                     std::function<void(const StopToken&)> work) {
    if (!isAttended()) return false;
    Job job(std::move(work));
    return showProgress(owner, job, texts, [&job] { job.requestStop(); });
}

}  // namespace vardex

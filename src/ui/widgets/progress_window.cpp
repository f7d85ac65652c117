#include "ui/widgets/progress_window.h"

#include "runtime/job.h"
#include "ui/widgets/progress_dialog.h"
#include "ui/widgets/windows.h"

namespace vardex {

bool showProgress(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts) {
    return isAttended() && ProgressDialog(owner, job, texts).exec() == QDialog::Accepted;
}

bool runWithProgress(QWidget* owner, const ProgressTexts& texts,
                     std::function<void(const StopToken&)> work) {
    if (!isAttended()) return false;
    Job job(std::move(work));
    ProgressDialog window(owner, job, texts, [&job] { job.requestStop(); });
    return window.exec() == QDialog::Accepted;
}

}  // namespace vardex

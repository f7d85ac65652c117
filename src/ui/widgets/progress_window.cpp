#include "ui/widgets/progress_window.h"

#include <QProgressBar>
#include <QTimer>

#include "runtime/job.h"
#include "texts/common_texts.h"
#include "ui/widgets/form.h"
#include "ui/widgets/message_label.h"
#include "ui/widgets/transfer_figures.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace {

constexpr Milliseconds kPeriod{100};

class ProgressWindow : public QDialog {
public:
    /// `stop` asks the job to end when the user cancels; the window stays until it has ended.
    /// Without it the window just closes.
    ProgressWindow(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts,
                   std::function<void()> stop);
    void reject() override;

private:
    void tick();
    void showFigures(int percent);

    const ProgressSource& job_;
    const TransferSource* transfer_;  ///< null when the job transfers nothing
    std::function<void()> stop_;
    bool stopping_ = false;
    TransferFigures figures_;
    QProgressBar* bar_ = new QProgressBar;
    QLabel* amount_ = new QLabel;
    QLabel* speed_ = new QLabel;
    QPushButton* cancel_;
};

ProgressWindow::ProgressWindow(QWidget* owner, const ProgressSource& job,
                               const ProgressTexts& texts, std::function<void()> stop)
    : QDialog(owner),
      job_(job),
      transfer_(dynamic_cast<const TransferSource*>(&job)),
      stop_(std::move(stop)),
      cancel_(button(CommonTexts::cancel, [this] { reject(); })) {
    setWindowTitle(texts.title);
    bar_->setTextVisible(false);
    bar_->setAccessibleName(texts.message);
    bar_->setMinimumWidth(50 * fontMetrics().averageCharWidth());
    amount_->setVisible(transfer_);
    speed_->setVisible(transfer_);
    auto* content =
        static_cast<QBoxLayout*>(vbox({messageLabel(texts.message), bar_, amount_, speed_,
                                       hbox({LayoutItem::space(), cancel_, LayoutItem::space()})}));
    content->setSizeConstraint(QLayout::SetFixedSize);
    setLayout(content);

    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, [this] { tick(); });
    timer->start(kPeriod);
}

void ProgressWindow::tick() {
    const int percent = job_.percent();
    if (percent >= 100) return done(stopping_ ? Rejected : Accepted);
    if (transfer_) return showFigures(percent);
    bar_->setValue(percent);
}

void ProgressWindow::showFigures(int percent) {
    const auto view = figures_.step(percent, transfer_->totalBytes(), tickMs());
    if (!view) return;
    bar_->setValue(view->percent);
    amount_->setText(view->progress);
    speed_->setText(view->speed);
}

void ProgressWindow::reject() {
    if (!stop_) return QDialog::reject();
    stop_();
    stopping_ = true;
    cancel_->setEnabled(false);
}

bool waitFor(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts,
             std::function<void()> stop) {
    return ProgressWindow(owner, job, texts, std::move(stop)).exec() == QDialog::Accepted;
}

}  // namespace

bool showProgress(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts) {
    return isAttended() && waitFor(owner, job, texts, {});
}

bool runWithProgress(QWidget* owner, const ProgressTexts& texts,
                     std::function<void(const StopToken&)> work) {
    if (!isAttended()) return false;
    Job job(std::move(work));
    return waitFor(owner, job, texts, [&job] { job.requestStop(); });
}

}  // namespace vardex

#include "ui/widgets/progress_dialog.h"

#include <QProgressBar>
#include <QTimer>

#include "texts/common_texts.h"
#include "ui/widgets/form.h"
#include "ui/widgets/message_label.h"
#include "ui/widgets/translated.h"

namespace vardex {

namespace {
constexpr Milliseconds kPeriod{100};
}

ProgressDialog::ProgressDialog(QWidget* owner, const ProgressSource& job,
                               const ProgressTexts& texts, std::function<void()> stop,
                               Milliseconds patience)
    : QDialog(owner),
      job_(job),
      transfer_(dynamic_cast<const TransferSource*>(&job)),
      stop_(std::move(stop)),
      patience_(patience),
      bar_(new QProgressBar),
      amount_(new QLabel(this)),
      speed_(new QLabel(this)),
      cancel_(button(CommonTexts::cancel, [this] { reject(); })) {
    setWindowTitle(texts.title);
    bar_->setTextVisible(false);
    bar_->setValue(job.percent());
    bar_->setAccessibleName(texts.message);
    bar_->setMinimumWidth(50 * fontMetrics().averageCharWidth());
    for (QLabel* figure : {amount_, speed_}) figure->setHidden(!transfer_);
    setLayout(vbox({messageLabel(texts.message), bar_, amount_, speed_,
                    hbox({LayoutItem::space(), cancel_})}));

    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, [this] { tick(); });
    timer->start(kPeriod);
}

void ProgressDialog::tick() {
    const int percent = job_.percent();
    if (percent >= 100) return done(stopTick_ ? Rejected : Accepted);
    if (stopTick_ && tickMs() - *stopTick_ >= patience_.count()) return done(Rejected);
    if (transfer_) return showFigures(percent);
    bar_->setValue(percent);
}

void ProgressDialog::showFigures(int percent) {
    const auto view = figures_.step(percent, transfer_->totalBytes(), tickMs());
    if (!view) return;
    bar_->setValue(view->percent);
    amount_->setText(view->progress);
    speed_->setText(view->speed);
}

void ProgressDialog::reject() {
    if (!stop_) return QDialog::reject();
    stop_();
    stopTick_ = tickMs();
    cancel_->setEnabled(false);
}

}  // namespace vardex

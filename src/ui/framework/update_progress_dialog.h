#pragma once

#include "runtime/progress.h"
#include "ui/framework/controls.h"
#include "ui/framework/timer_window.h"
#include "ui/framework/transfer_figures.h"

namespace vardex {
inline namespace framework {

/// Shows how an update comes along: a bar, the amount, the time left, the speed.
class UpdateProgressDialog : public Dialog {
public:
    enum Id {
        CancelButton = EndCodes::cancel,
        HeadingLabel = 101,
        Bar,
        ProgressLabel,
        SpeedLabel,
    };

    /// True when the job has reached 100. Cancelling does not stop the job: the caller does.
    static bool run(Window* owner, const TransferSource& job, const String& heading,
                    const String& caption);

    UpdateProgressDialog(const TransferSource& job, const String& heading, const String& caption);

private:
    void applyTexts() override;
    void initialise() override { timer_.start(500); }
    void afterClose() override { end(EndCodes::cancel); }
    void onTick();

    const TransferSource& job_;
    const String heading_, caption_;
    TransferFigures figures_;
    TimerWindow timer_{*this};
};

}  // namespace framework
}  // namespace vardex

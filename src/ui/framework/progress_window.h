#pragma once

#include "runtime/progress.h"
#include "ui/framework/controls.h"
#include "ui/framework/timer_window.h"

namespace vardex {
inline namespace framework {

/// Waits for a job and shows how far it is.
class ProgressWindow : public Dialog {
public:
    struct Texts {
        String message;
        String caption;
        String button;  ///< empty: no button; closing the window still cancels
    };
    /// True when the job has reached 100. Cancelling does not stop the job: the caller does.
    static bool run(Window* owner, const ProgressSource& source, const Texts& texts);

    ProgressWindow(const ProgressSource& source, const Texts& texts);

private:
    void applyTexts() override;
    void initialise() override;
    void afterClose() override { end(EndCodes::cancel); }
    void onTick();

    const ProgressSource& source_;
    Texts texts_;
    TimerWindow timer_{*this};
};

}  // namespace framework
}  // namespace vardex

#pragma once

#include <functional>

#include "runtime/progress.h"
#include "runtime/thread.h"

class QWidget;

namespace vardex {

struct ProgressTexts {
    String message;
    String title;
};

/// Waits for a job and shows how far it is; of a TransferSource also the amount, the time left and
/// the speed. True when the job has reached 100. `stop` asks the job to end when the user cancels;
/// the window stays until it has. Without it, or when the window is ended from outside, the job
/// goes on: the caller stops it.
bool showProgress(QWidget* owner, const ProgressSource& job, const ProgressTexts& texts,
                  std::function<void()> stop = {});

/// Does the work on a thread of its own behind such a window. False when the user has cancelled;
/// the work has been stopped then, and has ended.
bool runWithProgress(QWidget* owner, const ProgressTexts& texts,
                     std::function<void(const StopToken&)> work);

}  // namespace vardex

#pragma once

#include <QSocketNotifier>
#include <functional>

namespace vardex {

/// Turns the signals that ask a program to end into a call on the GUI thread.
class UnixSignals {
public:
    explicit UnixSignals(std::function<void()> quit);

private:
    QSocketNotifier notifier_;
};

/// The program is ending: the process is gone within half a minute, whatever hangs. A disk can,
/// with the settings or the log on it. A signal to end does this by itself.
void limitEnd();

}  // namespace vardex

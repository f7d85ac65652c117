#pragma once

#include <QSocketNotifier>
#include <chrono>
#include <functional>

#include "runtime/thread.h"

namespace vardex {

/// Turns the signals that ask a program to end into a call on the GUI thread. They are heard while
/// that one waits for a disk, too.
class UnixSignals {
public:
    /// Who rotates logs sends SIGHUP to a service, which goes on.
    enum class HangUp { End, Ignore };
    UnixSignals(std::function<void()> quit, HangUp hangUp);

private:
    QSocketNotifier notifier_;
    Thread thread_;
};

/// The process is gone when the time is over, whatever hangs: a disk can. Of several limits the one
/// that ends first counts. A signal to end sets the first.
void limitEnd(std::chrono::seconds time);
inline constexpr std::chrono::seconds kLongestEnd{30};

}  // namespace vardex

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

}  // namespace vardex

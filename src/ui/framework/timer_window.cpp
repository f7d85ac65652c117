#include "ui/framework/timer_window.h"

namespace vardex {
inline namespace framework {

TimerWindow::TimerWindow(Window& receiver) {
    QObject::connect(&timer_, &QTimer::timeout, &timer_, [this, &receiver] {
        receiver.handleMessage({Msg::Tick, 0, 0, this});
    });
}

void TimerWindow::start(int periodMs) {
    if (periodMs > 0) periodMs_ = periodMs;
    timer_.start(periodMs_);
}

}  // namespace framework
}  // namespace vardex

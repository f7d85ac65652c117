#pragma once

#include <QTimer>

#include "ui/framework/window.h"

namespace vardex {
inline namespace framework {

/// Tells a dialog again and again that time has passed:
///
///     TimerWindow preview_{*this};
///     on(preview_, [this] { showFrame(); });
class TimerWindow : public Window {
public:
    explicit TimerWindow(Window& receiver);

    /// Starts anew. A period of 0 keeps the last one (1000 ms at first).
    void start(int periodMs = 0);
    void stop() { timer_.stop(); }
    bool isRunning() const { return timer_.isActive(); }
    int periodMs() const { return periodMs_; }

private:
    QTimer timer_;
    int periodMs_ = 1000;
};

}  // namespace framework
}  // namespace vardex

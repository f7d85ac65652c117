#pragma once

#include <QCoreApplication>
#include <QEventLoop>
#include <chrono>
#include <thread>

#include "runtime/datetime.h"

namespace vardex {

/// Waits for what another thread, a peer or the event loop is about to do, handling events
/// meanwhile. False when it did not happen in time.
template <class Condition>
bool waitUntil(Condition condition, Milliseconds limit = std::chrono::seconds(10)) {
    const std::int64_t end = tickMs() + limit.count();
    while (!condition()) {
        if (tickMs() > end) return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
        std::this_thread::sleep_for(Milliseconds(2));
    }
    return true;
}

}  // namespace vardex

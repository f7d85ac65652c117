#include "runtime/events.h"

#include <algorithm>

namespace vardex {

void EventQueue::push(const QueuedEvent& event) {
    if (event.name.isEmpty()) return;
    const std::lock_guard guard(mutex_);
    const auto latest =
        std::find_if(events_.rbegin(), events_.rend(),
                     [&](const QueuedEvent& other) { return other.argument == event.argument; });
    if (latest != events_.rend() && latest->name == event.name) return;
    if (events_.size() == kMost) events_.pop_front();
    events_.push_back(event);
}

QueuedEvent EventQueue::pop() {
    const std::lock_guard guard(mutex_);
    if (events_.empty()) return {};
    QueuedEvent event = std::move(events_.front());
    events_.pop_front();
    return event;
}

}  // namespace vardex

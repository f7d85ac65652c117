#include "net/relay/relayed_browsers.h"

namespace vardex {

void RelayedBrowsers::setAddress(int port, const String& address) {
    const std::lock_guard guard(mutex_);
    if (address.isEmpty())
        addresses_.erase(port);
    else
        addresses_[port] = address;
}

std::int64_t RelayedBrowsers::givesWaySince(int port) const {
    const std::lock_guard guard(mutex_);
    const auto found = connections_.find(port);
    return found == connections_.end() ? 0 : found->second->load();
}

void RelayedBrowsers::enter(int port, const Since& since) {
    const std::lock_guard guard(mutex_);
    connections_[port] = &since;
}

void RelayedBrowsers::leave(int port, const Since& since) {
    const std::lock_guard guard(mutex_);
    // The port may belong to the next connection already.
    if (const auto found = connections_.find(port);
        found != connections_.end() && found->second == &since)
        connections_.erase(found);
}

String RelayedBrowsers::addressOf(int port) const {
    const std::lock_guard guard(mutex_);
    const auto found = addresses_.find(port);
    return found == addresses_.end() ? String() : found->second;
}

}  // namespace vardex

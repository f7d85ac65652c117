#pragma once

#include <atomic>
#include <map>
#include <mutex>

#include "runtime/text.h"

namespace vardex {

/// What the relay's tunnel and the web server tell each other about the browsers between them. To
/// the web server all of these come from this computer; both ends know each by the port from which
/// the tunnel has connected.
class RelayedBrowsers {
public:
    // The tunnel:

    /// An empty address: the connection from that port carries nobody any more.
    void setAddress(int port, const String& address);
    /// Since when the web server would give up that connection for a new one; 0: it keeps its
    /// place.
    std::int64_t givesWaySince(int port) const;

    // The web server:

    using Since = std::atomic<std::int64_t>;
    /// `since` is asked until the connection leaves.
    void enter(int port, const Since& since);
    void leave(int port, const Since& since);
    /// Empty for a browser that the tunnel does not carry.
    String addressOf(int port) const;

private:
    mutable std::mutex mutex_;
    std::map<int, String> addresses_;
    std::map<int, const Since*> connections_;
};

}  // namespace vardex

#pragma once

#include <mutex>
#include <set>

#include "runtime/text.h"

namespace vardex {

/// The servers of which all uploads know something, until the program ends. Any thread may ask.
class KnownServers {
public:
    bool contains(const String& server) {
        const std::lock_guard guard(mutex_);
        return servers_.contains(server);
    }
    void add(const String& server) {
        const std::lock_guard guard(mutex_);
        servers_.insert(server);
    }

private:
    std::mutex mutex_;
    std::set<String> servers_;
};

}  // namespace vardex

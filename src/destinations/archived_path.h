#pragma once

#include <condition_variable>
#include <mutex>
#include <optional>

#include "runtime/thread.h"

namespace vardex {

/// Where a frame's picture is in the archive. Other threads can wait until the disk has answered.
class ArchivedPath {
public:
    /// Empty if the picture is not in the archive, or not yet.
    void set(const String& path) {
        const std::lock_guard guard(mutex_);
        path_ = path;
        changed_.notify_all();
    }
    /// Empty, too, if the limit or the stop comes first.
    String wait(Milliseconds limit, const StopToken& stop) {
        std::unique_lock lock(mutex_);
        changed_.wait_for(lock, stop, limit, [this] { return path_.has_value(); });
        return path_.value_or(String());
    }

private:
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::optional<String> path_;
};

}  // namespace vardex

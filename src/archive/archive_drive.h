#pragma once

#include <functional>
#include <optional>

#include "archive/cleanup_plan.h"

namespace vardex {

/// What can be asked of the disk that holds an archive, or may hold one. It may be on the network:
/// no answer comes for sure, so ask on a thread that can wait.
struct ArchiveDrive {
    struct Space {
        std::optional<std::int64_t> freeBytes, totalBytes;
    };
    std::function<Space(const String& folder)> space;
    /// When the oldest recording was written; no time without any.
    std::function<DateTime(const String& folder)> oldest;
    /// Whether a file can be made there.
    std::function<bool(const String& folder)> isWritable;

    static ArchiveDrive real();
};

}  // namespace vardex

#pragma once

#include <functional>

#include "archive/cleanup_plan.h"

namespace vardex {

struct Deleted {
    int files = 0;
    std::int64_t bytes = 0;
    std::int64_t bytesInDoubt = 0;  ///< those that may not be free; only if the plan limits them
};

/// Carries out the plan, and calls `mayGoOn` before each file. Files that are still being written
/// stay, and so do files that are not recordings.
Deleted cleanUpArchive(const CleanupPlan& plan, const std::function<bool()>& mayGoOn);

}  // namespace vardex

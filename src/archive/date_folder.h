#pragma once

#include <optional>

#include "runtime/datetime.h"

namespace vardex {

/// A folder of the archive's year/month/day/hour/minute levels, and the time it stands for.
class DateFolder {
public:
    static constexpr int kLevels = 5;

    /// The folder that holds the years.
    DateFolder() = default;
    /// The folder of that name in this one; nothing when no such level or time exists.
    std::optional<DateFolder> child(const String& name) const;

    /// Whether recordings lie here, not folders.
    bool isMinute() const { return level_ == kLevels; }
    /// No time for the folder of the years.
    DateTime start() const { return start_; }
    /// The first moment behind it.
    DateTime end() const;

private:
    int level_ = 0;
    DateTime start_;
};

}  // namespace vardex

#pragma once

#include <cstdint>
#include <map>
#include <vector>

namespace vardex {

/// Which destinations are due when, each by its own interval.
///
/// Due points lie on a grid that begins when a destination is new; a late frame does not move it.
class Intervals {
public:
    struct Entry {
        std::uint32_t id = 0;
        std::uint32_t intervalMs = 0;  ///< 0: never due
        bool operator==(const Entry&) const = default;
    };

    /// Destinations that stay keep their grid; new ones begin at `tick`.
    void build(const std::vector<Entry>& entries, std::int64_t tick);

    /// Milliseconds until the next frame is due; 0 when it is due already. dueIds() then tells whom
    /// it is for.
    std::int64_t next(std::int64_t tick);
    const std::vector<std::uint32_t>& dueIds() const { return dueIds_; }

    /// All that have an interval.
    std::vector<std::uint32_t> allIds() const;

private:
    struct Grid {
        std::int64_t intervalMs = 0;
        std::int64_t lastDue = 0;
    };
    std::map<std::uint32_t, Grid> grids_;
    std::vector<std::uint32_t> dueIds_;
};

}  // namespace vardex

#include "processing/intervals.h"

#include <algorithm>
#include <limits>

namespace vardex {

void Intervals::build(const std::vector<Entry>& entries, std::int64_t tick) {
    std::map<std::uint32_t, Grid> grids;
    for (const Entry& entry : entries) {
        if (entry.intervalMs == 0) continue;
        const auto before = grids_.find(entry.id);
        grids.try_emplace(entry.id, Grid{entry.intervalMs,
                                         before == grids_.end() ? tick : before->second.lastDue});
    }
    grids_ = std::move(grids);
    dueIds_.clear();
}

std::int64_t Intervals::next(std::int64_t tick) {
    dueIds_.clear();
    if (grids_.empty()) return 0;

    std::int64_t wait = std::numeric_limits<std::int64_t>::max();
    for (auto& [id, grid] : grids_) {
        const std::int64_t remaining = grid.lastDue + grid.intervalMs - tick;
        if (remaining <= 0) {
            dueIds_.push_back(id);
            grid.lastDue += (tick - grid.lastDue) / grid.intervalMs * grid.intervalMs;
        } else {
            wait = std::min(wait, remaining);
        }
    }
    if (!dueIds_.empty()) return 0;

    for (auto& [id, grid] : grids_) {
        if (grid.lastDue + grid.intervalMs - tick != wait) continue;
        dueIds_.push_back(id);
        grid.lastDue += grid.intervalMs;
    }
    return wait;
}

std::vector<std::uint32_t> Intervals::allIds() const {
    std::vector<std::uint32_t> ids;
    for (const auto& [id, grid] : grids_) ids.push_back(id);
    return ids;
}

}  // namespace vardex

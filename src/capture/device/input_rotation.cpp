#include "capture/device/input_rotation.h"

#include <algorithm>

namespace vardex {

void InputRotation::add(std::uint32_t client, int position, std::int64_t intervalMs) {
    requests_[client] = {position, intervalMs};
}

int InputRotation::next() {
    if (requests_.empty()) return -1;
    // If several clients want the same input, only the first counts.
    const auto isFirst = [this](const auto& entry) {
        return std::ranges::none_of(requests_, [&](const auto& other) {
            return other.first < entry.first && other.second.position == entry.second.position;
        });
    };
    auto found = std::find_if(requests_.upper_bound(lastClient_), requests_.end(), isFirst);
    if (found == requests_.end()) found = requests_.begin();
    lastClient_ = found->first;
    return found->second.position;
}

std::int64_t InputRotation::dwellMs() const {
    std::int64_t longest = 0;
    for (const auto& [client, request] : requests_) longest = std::max(longest, request.intervalMs);
    return std::clamp<std::int64_t>(longest, 10, 5000);
}

}  // namespace vardex

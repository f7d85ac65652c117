#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "capture/device_operations.h"

namespace vardex {

/// What a window has to say to a device: behind, for the device takes its time, and one thing after
/// the other. GUI thread only.
class DeviceTalk {
public:
    explicit DeviceTalk(std::shared_ptr<DeviceOperations> device) : device_(std::move(device)) {}

    /// Runs on another thread and answers what is then to be done here, unless this object is gone.
    using Question = std::function<std::function<void()>(DeviceOperations& device)>;
    /// While the device is busy only the newest question about a subject waits.
    void ask(int subject, Question question);
    /// Whether anything waits for its turn.
    bool hasMore() const { return !waiting_.empty(); }

private:
    void askNext();

    const std::shared_ptr<DeviceOperations> device_;
    std::vector<std::pair<int, Question>> waiting_;
    bool isAsking_ = false;
    const std::shared_ptr<void> alive_ = std::make_shared<int>();
};

}  // namespace vardex

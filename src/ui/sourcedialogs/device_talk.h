#pragma once

#include <functional>
#include <memory>

#include "capture/device_operations.h"

namespace vardex {

/// What a window has to say to a device: behind, for the device takes its time, and one thing after
/// the other. What was said before the window closed is still carried out.
class DeviceTalk {
public:
    explicit DeviceTalk(std::shared_ptr<DeviceOperations> device);

    /// Runs on another thread, and answers what is then to be done on the GUI thread, unless this
    /// object is gone.
    using Question = std::function<std::function<void()>(DeviceOperations& device)>;
    /// While the device is busy only the newest question about a subject waits.
    void ask(int subject, Question question);
    /// Whether anything waits for its turn.
    bool hasMore() const;

private:
    struct Queue;
    const std::shared_ptr<Queue> queue_;
    const std::shared_ptr<void> alive_ = std::make_shared<int>();
};

}  // namespace vardex

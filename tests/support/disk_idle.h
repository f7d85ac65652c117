#pragma once

#include "archive/disk_queue.h"
#include "support/wait_until.h"

namespace vardex {

/// Waits until the disk has written everything, in tests whose time runs faster than the disk.
inline void waitForDisk(const DiskQueue& disk) {
    const std::int64_t end = tickMs() + kDeadline.count();
    while (disk.isBusy() && tickMs() < end) pause({}, Milliseconds(1));
}

}  // namespace vardex

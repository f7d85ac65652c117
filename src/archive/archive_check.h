#pragma once

#include <memory>
#include <mutex>

#include "runtime/thread.h"

namespace vardex {

/// Tells whether the archive can be read, for threads that must not wait for its disk. All of them
/// share one question, so a disk that hangs holds up only one thread.
class ArchiveCheck {
public:
    /// False if the disk is missing, or has not responded for two seconds.
    bool isReadable(const StopToken& stop);

private:
    struct Question;
    std::shared_ptr<Question> question();

    std::mutex mutex_;
    std::shared_ptr<Question> last_;
};

}  // namespace vardex

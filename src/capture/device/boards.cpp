#include "capture/device/boards.h"

namespace vardex {

std::shared_ptr<Board> Boards::acquire(const String& deviceName) {
    const std::lock_guard guard(mutex_);
    std::weak_ptr<Board>& shared = boards_[deviceName];
    std::shared_ptr<Board> board = shared.lock();
    if (!board) shared = board = std::make_shared<Board>(backend_, deviceName);
    return board;
}

}  // namespace vardex

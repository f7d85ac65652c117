#include "archive/archive_check.h"

#include <QScopeGuard>

#include "archive/archive_paths.h"
#include "runtime/files.h"

namespace vardex {

namespace {
constexpr Milliseconds kPatience{2000};
}

struct ArchiveCheck::Question {
    const String root = ArchivePaths::root();
    const std::int64_t since = tickMs();
    std::mutex mutex;
    std::condition_variable_any answered;
    bool isAnswered = false, isThere = false;

    void ask() {
        const auto end = qScopeGuard([this] {
            const std::lock_guard guard(mutex);
            isAnswered = true;
            answered.notify_all();
        });
        // Folders may be cached; the free space always comes from the disk.
        FileTools::freeBytes(root);
        isThere = !ArchivePaths::isDiskMissing();
    }
};

bool ArchiveCheck::isReadable(const StopToken& stop) {
    const std::shared_ptr<Question> question = this->question();
    std::unique_lock guard(question->mutex);
    return question->answered.wait_for(guard, stop, timeUntil(question->since + kPatience.count()),
                                       [&] { return question->isAnswered; }) &&
           question->isThere;
}

/// The one that the disk has not answered yet, or a new one.
std::shared_ptr<ArchiveCheck::Question> ArchiveCheck::question() {
    const std::lock_guard guard(mutex_);
    if (last_ && last_->root == ArchivePaths::root()) {
        const std::lock_guard answer(last_->mutex);
        if (!last_->isAnswered) return last_;
    }
    last_ = std::make_shared<Question>();
    Background::runPerhapsForEver([asked = last_](const StopToken&) { asked->ask(); });
    return last_;
}

}  // namespace vardex

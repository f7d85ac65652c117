#include "archive/disk_question.h"

#include <QScopeGuard>
#include <condition_variable>
#include <optional>

#include "runtime/files.h"
#include "runtime/missing_disk.h"

namespace vardex {

struct DiskQuestion::Open {
    explicit Open(String aPath) : path(std::move(aPath)) {}

    void ask(const std::function<bool()>& question) {
        const auto end = qScopeGuard([this] {  // also when it throws
            const std::lock_guard guard(mutex);
            answeredAt = tickMs();
            answered.notify_all();
        });
        isYes = question();
    }
    /// Whether it is still open, or its answer is as good as a new one.
    bool isGood(Milliseconds trust) {
        const std::lock_guard guard(mutex);
        return !answeredAt || tickMs() - *answeredAt < trust.count();
    }

    const String path;
    const std::int64_t since = tickMs();
    std::mutex mutex;
    std::condition_variable_any answered;
    std::optional<std::int64_t> answeredAt;
    bool isYes = false;
};

DiskQuestion::Answer DiskQuestion::ask(const String& folder, Milliseconds patience,
                                       const StopToken& stop) {
    const auto isThere = [folder] {
        // Folders may be cached; the free space always comes from the disk.
        FileTools::freeBytes(folder);
        return !isDiskMissing(folder);
    };
    return ask(folder, isThere, patience, stop);
}

DiskQuestion::Answer DiskQuestion::ask(const String& path, std::function<bool()> question,
                                       Milliseconds patience, const StopToken& stop) {
    const std::shared_ptr<Open> asked = open(path, std::move(question));
    std::unique_lock guard(asked->mutex);
    const Milliseconds left = timeUntil(asked->since + patience.count());
    if (asked->answered.wait_for(guard, stop, left, [&] { return asked->answeredAt.has_value(); }))
        return asked->isYes ? Answer::Yes : Answer::No;
    const Milliseconds open(tickMs() - asked->since);
    return open < kPatience ? Answer::Soon : open < kAway ? Answer::Late : Answer::Away;
}

std::shared_ptr<DiskQuestion::Open> DiskQuestion::open(const String& path,
                                                       std::function<bool()> question) {
    const std::lock_guard guard(mutex_);
    if (last_ && last_->path == path && last_->isGood(trust_)) return last_;
    last_ = std::make_shared<Open>(path);
    Background::runPerhapsForEver([asked = last_, question = std::move(question)](
                                      const StopToken&) { asked->ask(question); });
    return last_;
}

}  // namespace vardex

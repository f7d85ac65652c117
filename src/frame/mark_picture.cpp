#include "frame/mark_picture.h"

#include <QCache>
#include <QScopeGuard>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/thread.h"

namespace vardex {

namespace {

using Clock = std::chrono::steady_clock;

class MarkFile : public std::enable_shared_from_this<MarkFile> {
public:
    explicit MarkFile(String path) : path_(std::move(path)) {}

    QImage picture() {
        constexpr Milliseconds kBetweenLooks{200};
        std::unique_lock lock(mutex_);
        if (const auto now = Clock::now(); !isLooking_ && now >= nextLook_) {
            isLooking_ = true;
            nextLook_ = now + kBetweenLooks;
            Background::runPerhapsForEver(
                [self = shared_from_this()](const StopToken&) { self->look(); });
        }
        looked_.wait_until(lock, patienceEnd_, [this] { return hasLooked_; });
        return picture_;
    }

private:
    void look() {
        const auto end = qScopeGuard([this] {
            const std::lock_guard guard(mutex_);
            isLooking_ = false;
            hasLooked_ = true;
            looked_.notify_all();
        });
        const FileTools::Stamp stamp = FileTools::stamp(path_);
        if (stamp == stamp_) return;
        const std::optional<ByteString> bytes = FileTools::read(path_);
        if (!bytes) return;
        stamp_ = stamp;
        const QImage picture = decodePicture(*bytes);
        if (picture.isNull()) return;
        const std::lock_guard guard(mutex_);
        picture_ = picture;
    }

    const String path_;
    const Clock::time_point patienceEnd_ = Clock::now() + std::chrono::seconds(1);
    FileTools::Stamp stamp_;  ///< only for look()

    std::mutex mutex_;
    std::condition_variable looked_;
    bool isLooking_ = false, hasLooked_ = false;
    Clock::time_point nextLook_;
    QImage picture_;
};

}  // namespace

QImage markPicture(const String& path) {
    static std::mutex mutex;
    static QCache<String, std::shared_ptr<MarkFile>> files(16);
    const std::shared_ptr<MarkFile> file = [&path] {
        const std::lock_guard guard(mutex);
        if (!files.contains(path))
            files.insert(path, new std::shared_ptr(std::make_shared<MarkFile>(path)));
        return *files.object(path);
    }();
    return file->picture();
}

}  // namespace vardex

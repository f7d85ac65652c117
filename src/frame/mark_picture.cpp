#include "frame/mark_picture.h"

#include <QCache>
#include <QCryptographicHash>
#include <QScopeGuard>
#include <condition_variable>
#include <memory>
#include <mutex>

#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "runtime/thread.h"

namespace vardex {

namespace {

using Clock = std::chrono::steady_clock;

String copyOf(const String& path) {
    const ByteString name = QCryptographicHash::hash(path.toUtf8(), QCryptographicHash::Sha256);
    return Paths::inData(u"marks/"_s + String::fromLatin1(name.toHex()));
}

class MarkFile : public std::enable_shared_from_this<MarkFile> {
public:
    MarkFile(String path, String copy) : path_(std::move(path)), copy_(std::move(copy)) {}

    QImage picture() {
        constexpr Milliseconds kBetweenLooks{200}, kPatience{1000};
        std::unique_lock lock(mutex_);
        if (const auto now = Clock::now(); !isLooking_ && now >= nextLook_) {
            isLooking_ = true;
            nextLook_ = now + kBetweenLooks;
            Background::runPerhapsForEver(
                [self = shared_from_this()](const StopToken&) { self->look(); });
        }
        looked_.wait_until(lock, began_ + kPatience, [this] { return hasLooked_; });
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
        if (!hasLooked_) show(FileTools::readFile(copy_));  // the disk of the file may hang
        const FileTools::Stamp stamp = FileTools::stamp(path_);
        if (stamp == stamp_) return;
        const std::optional<ByteString> bytes = FileTools::read(path_);
        if (!bytes) return;
        stamp_ = stamp;
        if (!show(*bytes)) return;
        if (FileTools::readFile(copy_) != *bytes) FileTools::writeFile(copy_, *bytes);
    }
    /// False if the picture is damaged.
    bool show(const ByteString& bytes) {
        const QImage picture = decodePicture(bytes);
        if (picture.isNull()) return false;
        const std::lock_guard guard(mutex_);
        picture_ = picture;
        return true;
    }

    const String path_, copy_;
    const Clock::time_point began_ = Clock::now();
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
    const std::shared_ptr<MarkFile> file = [&path, copy = copyOf(path)] {
        const std::lock_guard guard(mutex);
        if (!files.contains(copy))
            files.insert(copy, new std::shared_ptr(std::make_shared<MarkFile>(path, copy)));
        return *files.object(copy);
    }();
    return file->picture();
}

}  // namespace vardex

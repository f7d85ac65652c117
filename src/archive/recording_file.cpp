#include "archive/recording_file.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <deque>
#include <mutex>

#include "archive/archive_file.h"
#include "archive/archive_space.h"

namespace vardex {

namespace {

/// What waits for the disk is written in pieces that take it about this long. Each is an answer:
/// after a longer silence, it would be thought to be away.
constexpr std::int64_t kPieceMs = 4000;
/// The disk may be slower than it was before a silence.
constexpr qsizetype kLeastAtOnce = 128 << 10, kMostAtOnce = 2 << 20;

}  // namespace

/// Shared by the owner, who adds pieces, and the disk's thread, which writes them.
class RecordingFile::Content {
public:
    explicit Content(const Place& place) : place_(place) {}
    ~Content() {
        if (file_ && !hasBegun_) file_->discard();
    }

    /// For the disk's thread: writes the next piece, if any is left. False while the disk is away.
    bool writeNext();
    /// For the disk's thread, after the last piece.
    void close();
    /// For any thread.
    String path() const { return hasBegun_ ? file_->path() : place_.path; }

    std::mutex mutex;
    // Under the mutex:
    void add(std::int64_t position, const ByteString& bytes) {
        waiting_.push_back({position, bytes});
    }
    bool addToLast(std::int64_t position, const ByteString& bytes);
    std::optional<SavingFailure> failure;
    bool isOver = false;  ///< nothing more is written, because players would stop at the gap

    void report(const std::optional<SavingFailure>& failure) const {
        if (place_.report) place_.report(failure);
    }

private:
    struct Piece {
        std::int64_t position = 0;
        ByteString bytes{};
    };

    bool takeNext();
    bool hasRoom();
    bool put();
    bool canWait(int error, SavingFailure& why);
    enum class End { Soon, Now };
    void end(SavingFailure why, End when);
    void endForNextFile();

    std::deque<Piece> waiting_;                        ///< under the mutex
    std::atomic<qsizetype> mostAtOnce_{kLeastAtOnce};  ///< bytes of a piece

    // For the disk's thread:
    const Place place_;
    Piece next_;                       ///< to be written, perhaps not for the first time
    Patience patience_;                ///< while it has not begun
    std::optional<ArchiveFile> file_;  ///< does not change once it has begun
    std::int64_t mostBytes_ = 0;       ///< of the file
    std::int64_t nextRoomTick_ = 0;    ///< when to ask for the free space again
    bool isEnding_ = false;
    std::atomic<bool> hasBegun_{false};
};

/// However long each answer of the disk takes, it gets everything that has come meanwhile. False if
/// the bytes need a piece of their own.
bool RecordingFile::Content::addToLast(std::int64_t position, const ByteString& bytes) {
    if (waiting_.empty()) return false;
    auto& [begin, last] = waiting_.back();
    const bool isNear = begin <= position && position <= begin + last.size();
    if (!isNear || last.size() >= mostAtOnce_ || !place_.disk.add(bytes.size())) return false;
    last.replace(position - begin, bytes.size(), bytes);
    return true;
}

bool RecordingFile::Content::takeNext() {
    if (!next_.bytes.isEmpty()) return true;
    const std::lock_guard guard(mutex);
    if (waiting_.empty()) return false;
    next_ = std::move(waiting_.front());
    waiting_.pop_front();
    return true;
}

/// Called once for each piece.
bool RecordingFile::Content::writeNext() {
    if (!takeNext()) return true;
    const bool hasRoom = this->hasRoom();
    // What has begun can still be completed.
    if (!hasRoom) end(SavingFailure::noRoom(place_.path), hasBegun_ ? End::Soon : End::Now);
    const std::int64_t begin = tickMs();
    if ((hasRoom || hasBegun_) && !put()) {
        const int error = errno;
        SavingFailure why = SavingFailure::at(place_.path, error);
        if (canWait(error, why)) {
            report(why);
            return false;
        }
        end(why, End::Now);
    } else if (hasBegun_ && next_.position + next_.bytes.size() >= mostBytes_) {
        endForNextFile();
    }
    const std::int64_t took = std::max<std::int64_t>(tickMs() - begin, 1);
    mostAtOnce_ =
        std::clamp<qsizetype>(next_.bytes.size() * kPieceMs / took, kLeastAtOnce, kMostAtOnce);
    next_ = {};
    if (!isEnding_) report(std::nullopt);
    return true;
}

/// Only here do some disks tell that they have not kept everything.
void RecordingFile::Content::close() {
    if (hasBegun_ && !file_->close()) end(SavingFailure::at(place_.path, errno), End::Now);
}

bool RecordingFile::Content::hasRoom() {
    constexpr std::int64_t kEveryMs = 1000;
    const std::int64_t begin = tickMs();
    const bool isAsked = file_ ? place_.leaves == Leaves::Reserve && begin >= nextRoomTick_
                               : place_.leaves != Leaves::Nothing;
    if (!isAsked) return true;
    const bool hasRoom = ArchiveSpace::hasFreeSpace(place_.path);
    // A slow disk has better things to do.
    const std::int64_t now = tickMs();
    nextRoomTick_ = now + std::max(kEveryMs, 10 * (now - begin));
    return hasRoom;
}

/// False on failure; errno says why.
bool RecordingFile::Content::put() {
    if (!file_) {
        file_ = ArchiveFile::create(place_.path);
        if (file_) mostBytes_ = file_->mostBytes();
    }
    if (!file_ || !file_->isStillThere() || !file_->writeAt(next_.position, next_.bytes))
        return false;
    hasBegun_ = true;
    return true;
}

/// After an interruption, a server still knows the files that were open. Another disk does not, but
/// a new recording can wait for it.
bool RecordingFile::Content::canWait(int error, SavingFailure& why) {
    if (hasBegun_) return error == EHOSTDOWN || error == EHOSTUNREACH || error == ETIMEDOUT;
    return patience_.lasts(why);
}

void RecordingFile::Content::end(SavingFailure why, End when) {
    isEnding_ = true;
    why.isLost = true;  // at least what would have followed
    {
        const std::lock_guard guard(mutex);
        failure = why;
        isOver = when == End::Now;
        if (isOver) waiting_.clear();
    }
    report(why);
}

/// Nothing is lost: the file can still be completed.
void RecordingFile::Content::endForNextFile() {
    const std::lock_guard guard(mutex);
    if (!failure) failure = SavingFailure::longestFile(place_.path);
}

RecordingFile::RecordingFile(const Place& place)
    : disk_(place.disk), content_(std::make_shared<Content>(place)) {}

RecordingFile::~RecordingFile() {
    disk_.run([content = std::move(content_)] { return content->close(), true; }, 0);
}

bool RecordingFile::write(std::int64_t position, const ByteString& bytes) {
    const std::lock_guard guard(content_->mutex);  // so that the disk's thread finds the bytes
    if (content_->isOver) return false;
    if (content_->addToLast(position, bytes)) return true;
    const auto work = [content = content_] { return content->writeNext(); };
    if (disk_.run(work, bytes.size(), path())) {
        content_->add(position, bytes);
    } else {
        content_->failure = SavingFailure::cannotWait(path());
        content_->isOver = true;
    }
    return !content_->isOver;
}

bool RecordingFile::takesPicture() const {
    if (disk_.takesPicture()) return true;
    content_->report(SavingFailure::tooSlow(path()));
    return false;
}

void RecordingFile::reportMissingSound() const { content_->report(SavingFailure::noSound(path())); }

String RecordingFile::path() const { return content_->path(); }

std::optional<SavingFailure> RecordingFile::failure() const {
    const std::lock_guard guard(content_->mutex);
    return content_->failure;
}

}  // namespace vardex

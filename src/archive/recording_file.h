#pragma once

#include <optional>

#include "archive/disk_queue.h"
#include "archive/saving_failure.h"

namespace vardex {

/// A recording while it is being written. No call waits for the disk: everything that it has not
/// taken yet is in memory. The file is created with its first bytes, so that no empty one is ever
/// left behind.
class RecordingFile {
public:
    /// The space that it leaves free on the disk.
    enum class Leaves {
        Nothing,
        ReserveAtBegin,  ///< it does not begin with less than the reserve (ArchiveSpace)
        Reserve,         ///< the same, and it has to end when no more is left
    };
    /// After a refused file, the next one begins this much later at the earliest.
    static constexpr std::int64_t kRetryMs = 3000;
    /// The disk's thread calls it after every attempt; without a failure it has worked.
    using Report = std::function<void(const std::optional<SavingFailure>&)>;
    struct Place {
        DiskQueue disk;
        String path;
        Leaves leaves = Leaves::ReserveAtBegin;
        Report report{};
    };
    explicit RecordingFile(const Place& place);
    /// The disk completes the file in the background.
    ~RecordingFile();
    RecordingFile(const RecordingFile&) = delete;

    /// Appends the bytes, or replaces earlier ones. False if the file accepts nothing more.
    bool write(std::int64_t position, const ByteString& bytes);

    /// False if the next picture has to be left out, because the disk is too slow. Reports that.
    bool takesPicture() const;
    /// To be called now and then while the sound is missing.
    void reportMissingSound() const;

    /// The path of the file, even if it does not exist yet.
    String path() const;
    /// Why it has to end now, if it does. It may still accept what completes it.
    std::optional<SavingFailure> failure() const;

private:
    class Content;

    const DiskQueue disk_;
    std::shared_ptr<Content> content_;  ///< shared with the disk
};

}  // namespace vardex

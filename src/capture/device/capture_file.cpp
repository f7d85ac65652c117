#include "capture/device/capture_file.h"

#include "archive/archive_space.h"
#include "runtime/files.h"
#include "runtime/log.h"

namespace vardex {

bool CaptureFile::start(Pipeline& device, const RecordingTarget& target) {
    stop();
    std::optional<ArchiveFile> file =
        ArchiveFile::create(target.filePath(templates_, DateTime::now()));
    if (!file) {
        if (!std::exchange(isRefused_, true))
            writeLog(u"No file can be made for a recording in %1"_s.arg(target.folder));
        return false;
    }
    isRefused_ = false;
    // The lock keeps the clean-up away until the file is complete, which is after stop().
    file_ = std::make_shared<ArchiveFile>(std::move(*file));
    recording_ = device.record({file_->path(), target.videoEncoder, target.audioEncoder, file_});
    if (!recording_) file_->discard();
    reported_ = 0;
    reportTick_ = tickMs();
    return recording_ != nullptr;
}

void CaptureFile::stop() {
    if (recording_) recording_->finish();
    recording_.reset();
    file_.reset();
}

bool CaptureFile::isRunning() const {
    return recording_ && recording_->running() && file_->isStillThere();
}

void CaptureFile::reportWritten() {
    constexpr std::int64_t kEveryMs = 1000;
    if (!file_ || tickMs() - reportTick_ < kEveryMs) return;
    reportTick_ = tickMs();
    const std::int64_t size = FileTools::stamp(file_->path()).size;
    if (size > reported_) {
        ArchiveSpace::reportWritten(file_->path(), size - reported_);
        reported_ = size;
    }
}

}  // namespace vardex

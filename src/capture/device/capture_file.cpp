#include "capture/device/capture_file.h"

namespace vardex {

/// A disk that has just woken up catches up before the pictures have waited this long for it.
static constexpr std::int64_t kTooSlowMs = 1000;

bool CaptureFile::start(Pipeline& device, const RecordingTarget& target,
                        const RecordingFile::Place& place) {
    stop();
    file_ = std::make_shared<RecordingFile>(place);
    end_ = {};
    const auto write = [file = file_, place, end = end_.get_token(), waitedMs = std::int64_t{0}](
                           std::int64_t position, const ByteString& bytes) mutable {
        const std::int64_t begin = tickMs();
        place.disk.keepPace(end);
        waitedMs = place.disk.isBusy() ? waitedMs + tickMs() - begin : 0;
        if (waitedMs >= kTooSlowMs) place.report(SavingFailure::tooSlow(file->path()));
        return file->write(position, bytes);
    };
    recording_ = device.record({place.path, write, target.videoEncoder, target.audioEncoder});
    return isStarted();
}

void CaptureFile::stop() {
    end_.request_stop();
    recording_.reset();
    file_.reset();
}

std::optional<SavingFailure> CaptureFile::failure() const {
    if (!recording_) return std::nullopt;
    const std::optional<SavingFailure> failure = file_->failure();
    return failure || recording_->running() ? failure : SavingFailure::notEncoded(file_->path());
}

}  // namespace vardex

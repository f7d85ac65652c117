#include "capture/device/capture_file.h"

namespace vardex {

bool CaptureFile::start(Pipeline& device, const RecordingTarget& target,
                        const RecordingFile::Place& place) {
    stop();
    file_ = std::make_shared<RecordingFile>(place);
    end_ = {};
    const auto write = [file = file_, disk = place.disk, end = end_.get_token()](
                           std::int64_t position, const ByteString& bytes) {
        if (!file->takesPicture()) disk.keepPace(end);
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

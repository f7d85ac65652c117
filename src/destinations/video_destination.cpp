#include "destinations/video_destination.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "runtime/clock_lead.h"
#include "runtime/log.h"
#include "runtime/paths.h"
#include "settings/recording_settings.h"

namespace vardex {

namespace {

/// While an alarm lasts every frame comes here. If none has come for this long, the source is gone,
/// or so slow that its zone reports no end.
constexpr Milliseconds kLongestGap(10'000);

/// With less than 4 GB of memory, larger pictures are recorded at half their size at most: such a
/// computer would lose most of them, and four cameras with such ones would take all of its memory.
constexpr int kMostPixels = 9'000'000;
constexpr std::int64_t kAlmostFourGb = 3'300'000'000;

Milliseconds clockLeadOf(const VideoFrame& frame) {
    return clockLead(frame.captureTime, frame.tickCount);
}

}  // namespace

VideoDestination::VideoDestination(const DestinationContext& context)
    : Destination(context), recorder_(context.sound) {}

Milliseconds VideoDestination::splitLength(int index) {
    constexpr int kMinutes[] = {1, 2, 5, 10, 20, 30};
    if (index >= 0 && index < static_cast<int>(std::size(kMinutes)))
        return std::chrono::minutes(kMinutes[index]);
    if (index >= 6 && index <= RecordingSettings::kLongestFile)
        return std::chrono::hours(index - 5);
    return std::chrono::minutes(5);
}

int VideoDestination::framesPerSecond() const {
    const int wanted = RecordingSettings(settings()).frameRate();
    return wanted == 0 ? 10 : std::clamp(wanted, 1, 30);
}

bool VideoDestination::endsMotion(const AddressedFrame& frame) const {
    using Kind = MotionEvent::Kind;
    const MotionEvent& event = frame.motion;
    return event.isEvent() &&
           ((event.kind == Kind::Ended && !event.repeats) || event.kind == Kind::Absent);
}

PicturePtr VideoDestination::preparePicture(const AddressedFrame& frame) {
    const bool isTooSoon = isRecording_ && !isPaused_ &&
                           std::abs(frame.tickCount - lastPictureTick_) < 500 / framesPerSecond();
    if (isTooSoon || endsMotion(frame)) return nullptr;
    int percent = settings().imageSettings().scale();
    if (frame.width() * frame.height() > kMostPixels && context().memory <= kAlmostFourGb) {
        if (!std::exchange(isHalfLogged_, true))
            writeLog(
                u"\"%1: %2\" records at half the size: this computer has less than 4 GB of memory"_s
                    .arg(frame.sourceName, settings().name()));
        percent = percent > 0 ? std::min(percent, 50) : 50;
    }
    return drawPicture(frame, percent);
}

void VideoDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (isRecording_) endIfFailed();
    if (!endsMotion(frame)) {
        if (!picture.isNull()) recordFrame(frame, picture);
    } else if (!RecordingSettings(settings()).keepMotions()) {
        stopRecording();
    } else if (isRecording_ && !isPaused_) {
        isPaused_ = true;
        recorder_.pause();
    }
}

void VideoDestination::endIfFailed() {
    archive().look();
    const std::optional<SavingFailure> failure = recorder_.failure();
    if (!failure) return;
    if (failure->isLost) archive().report(*failure);
    lastFailureTick_ = beginTick_;
    stopRecording();
}

void VideoDestination::recordFrame(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (picture.image().size() != size_ || frame.sourceName != sourceName_ ||
        archiveRoot() != recordedIn_ || abs(clockLeadOf(frame) - clockLead_) > kLongestGap)
        stopRecording();
    if (!isRecording_ && !beginFile(frame, picture)) return;
    if (std::exchange(isPaused_, false)) recorder_.resume();
    recorder_.pushFrame(picture.image(), frame.tickCount);
    lastPictureTick_ = frame.tickCount;
    const double frameMs = frame.framesPerSecond > 0 ? 1000 / frame.framesPerSecond : 0;
    longestGap_ = frame.motion.isEvent()
                      ? std::max(kLongestGap, Milliseconds(static_cast<std::int64_t>(3 * frameMs)))
                      : std::chrono::hours(24);
    if (timeLeft() <= Milliseconds(0)) stopRecording();
}

bool VideoDestination::beginFile(const AddressedFrame& frame, const PreparedPicture& picture) {
    const std::int64_t now = tickMs();
    if (lastFailureTick_ && now - *lastFailureTick_ < RecordingFile::kRetryMs) return false;

    const String path = fileNameFor(frame);
    using Leaves = RecordingFile::Leaves;
    recorder_.start(
        archive().begin(itemOf(frame, path),
                        settings().noArchive() ? Leaves::Nothing : Leaves::ReserveAtBegin),
        {.framesPerSecond = framesPerSecond(),
         .quality = picture.quality(),
         .soundSource = RecordingSettings(settings()).soundSource()});
    logDebug(u"Video file %1 begins"_s.arg(path));
    isRecording_ = true;
    sourceName_ = frame.sourceName;
    recordedIn_ = archiveRoot();
    size_ = picture.image().size();
    beginTick_ = now;
    clockLead_ = clockLeadOf(frame);
    return true;
}

/// In the archive, or next to the path that the user chose, named after the present time.
String VideoDestination::fileNameFor(const AddressedFrame& frame) const {
    const DateTime now = DateTime::now();
    if (!settings().noArchive())
        return PathTools::join(archiveFolder(frame, ArchiveMedia::Video),
                               ArchivePaths::videoName(now) + Extensions::video);
    const String own = settings().path();
    if (own.isEmpty()) return {};
    const String base = PathTools::removeExtension(own, PathTools::Folder::Drop);
    const String time = now.format().replace(u' ', u'_').replace(u':', u'_');
    return PathTools::folderOf(own) + base + u'_' + time + Extensions::video;
}

Milliseconds VideoDestination::timeLeft() const {
    const std::int64_t now = tickMs();
    const Milliseconds length =
        splitLength(RecordingSettings(settings()).splitLength()) - Milliseconds(now - beginTick_);
    return isPaused_ ? length
                     : std::min(length, longestGap_ - Milliseconds(now - lastPictureTick_));
}

void VideoDestination::stopRecording() {
    if (!std::exchange(isRecording_, false)) return;
    isPaused_ = false;
    recorder_.stop();
    logDebug(u"Video file ends after %1 s"_s.arg((tickMs() - beginTick_) / 1000));
}

std::optional<Milliseconds> VideoDestination::idle() {
    if (!isRecording_) return std::nullopt;
    const Milliseconds left = timeLeft();
    if (left > Milliseconds(0)) return left;
    stopRecording();
    return std::nullopt;
}

}  // namespace vardex

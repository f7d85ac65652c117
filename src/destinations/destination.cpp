#include "destinations/destination.h"

#include <algorithm>
#include <utility>

#include "destinations/photo_archive.h"
#include "frame/marks.h"
#include "runtime/events.h"
#include "runtime/log.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

/// `nullopt` means never.
std::optional<Milliseconds> earlier(std::optional<Milliseconds> a, std::optional<Milliseconds> b) {
    return a && b ? std::min(*a, *b) : a ? a : b;
}

/// The pictures of a motion lie together, ten minutes at a time: otherwise, deleting the first
/// minute of a party would delete the whole evening.
DateTime timeOfFolder(DateTime motionBegan, DateTime taken) {
    constexpr std::int64_t kTogetherSeconds = 600;
    const std::int64_t passed = taken.totalSeconds() - motionBegan.totalSeconds();
    return motionBegan.addSeconds(passed - passed % kTogetherSeconds);
}

}  // namespace

Destination::Destination(const DestinationContext& context)
    : context_(context), thread_(u"destination"_s, [this](Thread&) { run(); }) {}

void Destination::deliver(const AddressedFrame& frame) {
    slot_.put(frame);
    thread_.wake();
}

void Destination::senderStopped() {
    slot_.putEnd();
    thread_.wake();
}

void Destination::start() {
    if (!thread_.start() && context_.events)
        context_.events->push(
            QueuedEvent(Events::noThread, StartupTexts::shownName(latestSettings().name())));
}

void Destination::requestStop() { thread_.requestStop(); }

void Destination::stopAndWait() {
    requestStop();
    thread_.stopAndWait();
}

bool Destination::hasSameKind(const SettingsNode& element) const {
    return element.kind() == settings_.latest().kind();
}

void Destination::setSettings(const SettingsNode& element, bool applyNow) {
    settings_.setPending(element);
    if (applyNow) settings_.applyPending();
    thread_.wake();
}

void Destination::run() {
    bool active = true;
    while (!isStopRequested()) {
        followArchive();
        if (settings_.applyPending()) {
            archive_.forget();
            onSettingsApplied();
        }
        const std::optional<AddressedFrame> frame = slot_.take();
        if (!settings().isOn()) {
            if (std::exchange(active, false)) rest();
            thread_.pause();
            continue;
        }
        active = true;
        if (frame)
            attempt([&] { processFrame(*frame); });
        else if (slot_.takeEnd())
            attempt([this] { rest(); });
        else if (const auto time = earlier(idle(), archive().look()))
            thread_.pause(*time);
        else
            thread_.pause();
    }
    rest();
    onThreadEnd();
    archive_.disk().finish();
}

void Destination::rest() {
    archive_.forget();
    deactivate();
}

/// An error costs only the frame that caused it, not the next ones.
template <class Work>
void Destination::attempt(Work work) {
    try {
        work();
        hasFailed_ = false;
    } catch (const std::exception& error) {  // no memory
        if (!std::exchange(hasFailed_, true))
            writeLog(u"Destination \"%1\" fails: %2"_s.arg(settings().name(),
                                                           String::fromUtf8(error.what())));
        pause(stopToken(), std::chrono::seconds(1));
    }
}

void Destination::processFrame(const AddressedFrame& frame) {
    if (!wantsMotionEnd() && frame.motion.kind == MotionEvent::Kind::Ended) return;
    if (!acceptFrame(frame)) return;
    const PreparedPicture picture(preparePicture(frame), settings().imageSettings());
    if (isStopRequested()) return;
    archivePicture(frame, picture);
    execute(frame, picture);
}

bool Destination::acceptFrame(const AddressedFrame& frame) {
    if (!frame.motion.isEvent()) return true;
    interval_.setLength(settings().interval());
    return interval_.take(frame.usualTick(), frame.sinceLastMs);
}

PicturePtr Destination::preparePicture(const AddressedFrame& frame) {
    const ImageSettings finish = settings().imageSettings();
    if (finish.marks().empty() && (finish.scale() <= 0 || finish.scale() == 100)) {
        // Decoding the smallest size is enough to see whether the camera's picture is intact.
        return frame.picture->image({}).isNull() ? nullptr : frame.picture;
    }
    return drawPicture(frame, finish.scale());
}

PicturePtr Destination::drawPicture(const AddressedFrame& frame, int percent) const {
    const QSize size = rescaledSize({frame.width(), frame.height()}, percent);
    QImage image = frame.image(size);
    if (image.isNull()) return nullptr;
    image = image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    drawMarks(image, settings().imageSettings().marks(), frame.captureTime);
    return Picture::fromImage(image);
}

void Destination::archivePicture(const AddressedFrame& frame, const PreparedPicture& picture) {
    archivedPath_ = std::make_shared<ArchivedPath>();
    if (picture.isNull() || settings().noArchive()) return archivedPath_->set({});
    const String folder = archiveFolder(frame, ArchiveMedia::Photo);
    ReportedDisk::Item item = itemOf(frame, PhotoArchive::pathOf(folder, frame.tickCount));
    item.isCopy = settings().kind() != DestinationKinds::picture &&
                  settings().kind() != DestinationKinds::stamp;
    archive().save(
        item,
        [path = archivedPath_, folder, tick = frame.tickCount, jpeg = picture.jpeg()] {
            const PhotoArchive::Result result = PhotoArchive::store(folder, tick, jpeg);
            path->set(result.path);
            return result.failure;
        },
        picture.jpeg().size());
    // No alarm waits for a disk that is known to be away. A slow one may only have to wake up.
    if (archive().isAway()) archivedPath_->set({});
}

/// After a move of the archive nothing waits for the old disk. Only here, so that a picture for the
/// old disk never gets in the way of those for the new one.
void Destination::followArchive() {
    const String root = ArchivePaths::root();
    if (std::exchange(archiveRoot_, root) != root) archive_ = ReportedDisk();
}

String Destination::archiveFolder(const AddressedFrame& frame, ArchiveMedia media) const {
    const DestinationSettings element = settings();
    const MotionEvent& event = frame.motion;
    ArchiveTree tree;
    tree.archive = archiveRoot_;
    tree.media = media;
    tree.source = frame.sourceName;
    tree.destination = element.name().isEmpty() ? element.kind() : element.name();
    if (event.isEvent()) {
        tree.kind = ArchiveKind::Motion;
        tree.zone = event.zoneName;
    }
    const bool isTogether = event.isEvent() && media == ArchiveMedia::Photo;
    return ArchivePaths::folderAt(
        tree, isTogether ? timeOfFolder(event.time, frame.captureTime) : frame.captureTime);
}

ReportedDisk::Item Destination::itemOf(const AddressedFrame& frame, const String& path) const {
    return {{frame.sourceName, settings().name()}, path};
}

}  // namespace vardex

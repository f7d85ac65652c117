#include "destinations/mail_destination.h"

#include <algorithm>
#include <utility>

#include "destinations/mail_queue.h"
#include "frame/picture_files.h"

namespace vardex {

/// The time, in a form that every system accepts in a file name.
static String pictureName(DateTime time) {
    String name = time.format() + u'_' + String::number(time.calendar().millisecond);
    for (QChar& c : name)
        if (c == u' ' || c == u'-' || c == u':') c = u'_';
    return name + Extensions::picture;
}

void MailBatch::add(MailPicture picture) {
    bytes_ += picture.bytes.size();
    pictures_.push_back(std::move(picture));
}

bool MailBatch::isComplete(int picturesInMail) const {
    constexpr qsizetype kMostBytes = 15 << 20;  // no provider accepts much larger e-mails
    const auto wanted = static_cast<std::size_t>(std::max(picturesInMail, 1));
    return isClosed_ || pictures_.size() >= wanted || bytes_ >= kMostBytes;
}

std::vector<MailPicture> MailBatch::take() {
    bytes_ = 0;
    isClosed_ = false;
    return std::exchange(pictures_, {});
}

bool MailPace::take(const AddressedFrame& frame, Milliseconds interval, int pictures) {
    constexpr std::int64_t kSecond = 1000, kEarly = 5 * kSecond;
    const MotionEvent& event = frame.motion;
    const std::int64_t tick = frame.usualTick();
    const bool isEnd = event.kind == MotionEvent::Kind::Ended && !event.repeats;
    const bool showsWhy = event.isMoving || event.kind == MotionEvent::Kind::Absent;
    mails_.setLength(interval.count());
    if (missing_ == 0) {
        if (!showsWhy) return false;
        if (!mails_.take(tick)) {
            if (!early_ && tick >= mails_.opensAt() - kEarly) early_ = frame;
            return false;
        }
        // Somebody who comes later than that is on the present picture.
        if (early_ && tick - early_->usualTick() > kEarly + kSecond) early_.reset();
        missing_ = std::max(early_ ? pictures - 1 : pictures, 1);
        pictures_ = {};
        pictures_.setLength(kSecond);
    }
    if (!pictures_.take(tick) && !isEnd) return false;
    --missing_;
    return true;
}

bool MailDestination::acceptFrame(const AddressedFrame& frame) {
    sourceName_ = frame.sourceName;
    const MotionEvent& motion = frame.motion;
    if (!motion.isEvent()) return true;
    // Taken before the words changed, which may now say the opposite of what it shows.
    if (frame.tickCount <= wordsSince_) return false;
    const bool hasEnded = motion.kind == MotionEvent::Kind::Ended;
    const bool isLast = (hasEnded && !motion.repeats) || motion.kind == MotionEvent::Kind::Absent;
    motionEnd_ = tickMs() + (isLast ? 0 : context().sendTimes.afterMotion.count());
    if (hasEnded && !settings().motionEndFrame()) return false;
    const MailSettings mail(settings());
    return pace_.take(frame, Milliseconds(settings().interval()),
                      mail.mailAttach() ? mail.mailPictures() : 1);
}

void MailDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    const std::optional<AddressedFrame> early = pace_.takeEarly();
    const MailSettings mail(settings());
    if (!mail.mailAttach()) {
        if (context().mailQueue) context().mailQueue->push(this, sourceName_, words_, {});
        return;
    }
    if (early) {
        const PreparedPicture first(preparePicture(*early), settings().imageSettings());
        archivePicture(*early, first);
        add(*early, first);
    }
    // Even if fewer pictures make an e-mail by now.
    if (!early || !batch_.isComplete(mail.mailPictures())) add(frame, picture);
    sendIfComplete();
}

void MailDestination::add(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (!picture.jpeg().isEmpty()) batch_.add({pictureName(frame.captureTime), picture.jpeg()});
}

std::optional<Milliseconds> MailDestination::idle() {
    if (!motionEnd_) return std::nullopt;
    if (const Milliseconds left(*motionEnd_ - tickMs()); left.count() > 0) return left;
    deactivate();
    return std::nullopt;
}

void MailDestination::deactivate() {
    motionEnd_.reset();
    pace_.close();
    batch_.close();
    sendIfComplete();
}

void MailDestination::sendIfComplete() {
    if (batch_.isComplete(MailSettings(settings()).mailPictures()) && context().mailQueue)
        context().mailQueue->push(this, sourceName_, words_, batch_.take());
}

void MailDestination::onSettingsApplied() {
    if (context().mailQueue) context().mailQueue->applySettings(this, settings());
    const MailSettings mail(settings());
    const MailWords words{mail.mailSubject(), mail.mailText()};
    if (words == words_) return;
    // The pictures so far leave in the words that are true for them. The next one begins a new
    // e-mail.
    deactivate();
    pace_ = {};
    words_ = words;
    wordsSince_ = tickMs();
}

void MailDestination::onThreadEnd() {
    if (context().mailQueue) context().mailQueue->finish(this, context().sendTimes.mailFarewell);
}

}  // namespace vardex

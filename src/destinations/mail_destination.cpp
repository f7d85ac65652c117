#include "destinations/mail_destination.h"

#include <algorithm>
#include <utility>

#include "destinations/refused_logins.h"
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
    if (bytes_ >= kMostBytes) return;
    bytes_ += picture.bytes.size();
    pictures_.push_back(std::move(picture));
}

bool MailBatch::isComplete(int picturesInMail) const {
    const auto wanted = static_cast<std::size_t>(std::max(picturesInMail, 1));
    return isClosed_ || pictures_.size() >= wanted || bytes_ >= kMostBytes;
}

std::vector<MailPicture> MailBatch::take() {
    bytes_ = 0;
    isClosed_ = false;
    return std::exchange(pictures_, {});
}

bool MailPace::take(const MotionEvent& event, std::int64_t tick, std::int64_t interval,
                    int pictures) {
    mails_.setLength(interval);
    const bool showsWhy = event.isMoving || event.kind == MotionEvent::Kind::Absent;
    if (missing_ == 0 && showsWhy && mails_.take(tick)) {
        missing_ = std::max(pictures, 1);
        pictures_ = {};
        pictures_.setLength(1000);
    }
    if (missing_ == 0) return false;
    const bool isEnd = event.kind == MotionEvent::Kind::Ended && !event.repeats;
    if (!pictures_.take(tick) && !isEnd) return false;
    --missing_;
    return true;
}

bool MailDestination::acceptFrame(const AddressedFrame& frame) {
    sourceName_ = frame.sourceName;
    const MotionEvent& motion = frame.motion;
    if (!motion.isEvent()) return true;
    const bool hasEnded = motion.kind == MotionEvent::Kind::Ended;
    const bool isLast = (hasEnded && !motion.repeats) || motion.kind == MotionEvent::Kind::Absent;
    motionEnd_ = tickMs() + (isLast ? 0 : context().sendTimes.afterMotion.count());
    if (hasEnded && !settings().motionEndFrame()) return false;
    const MailSettings mail(settings());
    return pace_.take(motion, frame.tickCount, settings().interval(),
                      mail.mailAttach() ? mail.mailPictures() : 1);
}

void MailDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    if (!MailSettings(settings()).mailAttach()) {
        send(sourceName_, [this, written = QDateTime::currentDateTimeUtc()](const StopToken& stop) {
            return sendMail({}, stop, written);
        });
        return;
    }
    if (picture.jpeg().isEmpty()) return;
    {
        const std::lock_guard guard(mutex_);
        batch_.add({pictureName(frame.captureTime), picture.jpeg()});
    }
    sendIfComplete();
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
    {
        const std::lock_guard guard(mutex_);
        batch_.close();
    }
    sendIfComplete();
}

void MailDestination::sendIfComplete() {
    const int wanted = MailSettings(settings()).mailPictures();
    {
        const std::lock_guard guard(mutex_);
        if (!batch_.isComplete(wanted)) return;
    }
    send(sourceName_,
         [this, wanted, written = QDateTime::currentDateTimeUtc(),
          pictures = std::vector<MailPicture>()](
             const StopToken& stop) mutable -> std::optional<SendResult> {
             if (pictures.empty()) {
                 const std::lock_guard guard(mutex_);
                 // They may already have been sent with the e-mail before.
                 if (!batch_.isComplete(wanted)) return {};
                 pictures = batch_.take();
             }
             return sendMail(pictures, stop, written);
         });
}

SendResult MailDestination::sendMail(const std::vector<MailPicture>& pictures,
                                     const StopToken& stop, const QDateTime& written) const {
    const MailSettings mail(latestSettings());
    const SendTimes& times = context().sendTimes;
    return RefusedLogins::all().send(
        {mail.smtpServer(), String::number(mail.smtpPort()), mail.smtpLogin(), mail.smtpPassword()},
        {times.afterRefusedLogin, 10 * times.afterRefusedLogin},
        [&] { return MailSender::send(mail, pictures, stop, times, written); });
}

}  // namespace vardex

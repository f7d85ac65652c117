#include "ui/archiveviewer/video_view.h"

namespace vardex {

namespace {
constexpr Milliseconds kPeriod{20}, kUsualOpening{100};
}

VideoView::VideoView() {
    timer_.setTimerType(Qt::PreciseTimer);
    connect(&timer_, &QTimer::timeout, this, [this] { tick(); });
}

bool VideoView::open(const String& path) {
    setImage({});
    const bool opened = player_->open(path, kUsualOpening) || player_->isOpening();
    follow();
    if (!player_->isOpening()) tick();  // its first picture is there
    return opened;
}

void VideoView::close() {
    player_->close();
    setImage({});
    follow();
}

void VideoView::play() {
    player_->play();
    follow();
}

void VideoView::pause() {
    if (state() != MediaPlayer::State::Playing) return;
    player_->pause();
    follow();
}

void VideoView::stop() {
    player_->stop();
    follow();
}

void VideoView::setRate(double rate) { player_->setRate(rate); }

void VideoView::goTo(Milliseconds position, MediaPlayer::Seek how) {
    player_->seek(position, how);
    follow();
}

void VideoView::follow() {
    if (player_->isBusy()) timer_.start(kPeriod);
    if (onChange) onChange();
}

void VideoView::tick() {
    const MediaPlayer::News news = player_->news();
    if (!news.picture.isNull()) setImage(news.picture);
    if (!player_->isBusy()) timer_.stop();
    if (onChange) onChange();
    if (news.hasEnded && onEnd) onEnd();
    if (news.hasFailed && onFailure) onFailure();
}

}  // namespace vardex

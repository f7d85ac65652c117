#include "net/camera_login.h"

#include <algorithm>
#include <utility>

namespace vardex {
namespace {

constexpr std::int64_t kSecond = 1000, kMinute = 60 * kSecond;
/// Many recorders count wrong passwords for half an hour, and lock the account for as long.
constexpr std::int64_t kPauses[] = {kMinute, 10 * kMinute, 31 * kMinute};
constexpr int kMost = std::size(kPauses);
/// A recorder that knows the answer gives it sooner.
constexpr std::int64_t kAnswer = 5 * kSecond;
/// No recorder has as many channels, but some cameras lead to a new address for each picture.
constexpr std::size_t kMostPictures = 1000;

}  // namespace

CameraLogin::CameraLogin(const Pause& earlier) : pause_(earlier) {
    // As if two pictures had been refused: all wait, but for the one that is tried now.
    hurried_ = u"1"_s;
    for (const String& picture : {hurried_, u"2"_s}) pictures_[picture].said = Said::No;
}

CameraLogin::Verdict CameraLogin::ask(const String& picture, std::int64_t asked, std::int64_t now,
                                      Question question) {
    const bool isUnasked = question != Question::Asked;
    hasAsked_ |= !isUnasked;
    if (hasAsked_ && isUnasked) return Verdict::Refused;
    const Picture known = pictureOf(picture);
    if (known.said == Said::Yes && asked > acceptedAt_) inDoubtSince_ = asked;
    if (isPaused(picture, known, now)) return Verdict::Refused;
    const bool hasOwnTry = question == Question::Unasked && !known.wasTried;
    if (isUnasked && !isRight() && !hasOwnTry && unasked_.holds(now, picture == hurried_))
        return Verdict::Refused;
    if (isRight()) return Verdict::LogIn;
    if (now < askingUntil_ && picture != asking_) return Verdict::Wait;
    asking_ = picture;
    askingUntil_ = now + kAnswer;
    return Verdict::LogIn;
}

void CameraLogin::tell(const String& picture, Answer answer, std::int64_t now) {
    Picture& known = remember(picture, now);
    if (picture == asking_) askingUntil_ = 0;
    const bool isJudged = answer == Answer::Yes || answer == Answer::No;
    if (isJudged && (picture == hurried_ || !isRight())) hurried_.clear();
    switch (answer) {
        case Answer::None:
        case Answer::Away:
            if (known.said == Said::Yes) known.said = Said::Nothing;
            // One that has brought pictures is not doubted because the camera is away.
            if (hasAsked_ || isRight() || (answer == Answer::Away && acceptedAt_ >= 0)) break;
            known.wasTried = true;
            if (now >= unasked_.until)
                unasked_.begin(now);
            else if (picture == hurried_)
                unasked_.count(now);
            if (picture == hurried_) hurried_.clear();
            break;
        case Answer::Yes:
            for (auto& [name, other] : pictures_)
                if (other.said == Said::No) other.said = Said::NotForThisUser;
            known = {.said = Said::Yes};
            pause_ = unasked_ = {};
            acceptedAt_ = now;
            break;
        case Answer::No:
            if (isRight() || known.said == Said::NotForThisUser) {
                known.said = Said::NotForThisUser;
                known.pause.begin(now);
                break;
            }
            // The second picture to refuse only confirms the first, and now all wait.
            const bool isSecond = known.said != Said::No && !doAllWait() && pause_.refusals > 0;
            known = {.said = Said::No};
            known.pause.begin(now);
            isSecond ? pause_.lengthen(now) : pause_.begin(now);
    }
}

CameraLogin::Picture CameraLogin::pictureOf(const String& name) const {
    const auto found = pictures_.find(name);
    return found == pictures_.end() ? Picture() : found->second;
}

/// When there are too many, only those that wait are still worth remembering.
CameraLogin::Picture& CameraLogin::remember(const String& name, std::int64_t now) {
    if (pictures_.size() >= kMostPictures)
        std::erase_if(pictures_,
                      [&](const auto& each) { return !isPaused(each.first, each.second, now); });
    return pictures_[name];
}

Refusal CameraLogin::refusal(const String& picture, std::int64_t now) const {
    const Picture known = pictureOf(picture);
    if (!isPaused(picture, known, now)) return Refusal::None;
    if (known.said == Said::NotForThisUser) return Refusal::Picture;
    return pause_.last - pause_.first < kMinute ? Refusal::LoginRefused : Refusal::LoginWrong;
}

bool CameraLogin::doAllWait() const {
    return std::ranges::count_if(pictures_,
                                 [](const auto& each) { return each.second.said == Said::No; }) > 1;
}

const CameraLogin::Pause* CameraLogin::pauseOf(const Picture& picture) const {
    if (picture.said == Said::NotForThisUser) return &picture.pause;
    return picture.said == Said::No || doAllWait() ? &pause_ : nullptr;
}

bool CameraLogin::isPaused(const String& name, const Picture& picture, std::int64_t now) const {
    const Pause* pause = pauseOf(picture);
    if (!pause) return false;
    // In doubt, a picture that is not for this user would only be one more wrong password.
    if (picture.said == Said::NotForThisUser && !isRight() &&
        now < inDoubtSince_ + kPauses[kMost - 1])
        return true;
    return pause->holds(now, name == hurried_ || (!hurried_.isEmpty() && pause == &pause_));
}

bool CameraLogin::Pause::holds(std::int64_t now, bool isHurried) const {
    // However often people try it: never a fifth wrong password within half an hour.
    const bool mayHurry = refusals < kMost || now >= last + 30 * kMinute;
    return now < until && !(isHurried && mayHurry);
}

void CameraLogin::Pause::begin(std::int64_t now) {
    count(now);
    // One that was hurried leaves the pause of the others as it is.
    if (now >= until || refusals >= kMost) lengthen(now);
}

void CameraLogin::Pause::count(std::int64_t now) {
    if (refusals++ == 0) first = now;
    last = now;
}

void CameraLogin::Pause::lengthen(std::int64_t now) {
    last = now;
    until = now + kPauses[std::min(refusals, kMost) - 1];
}

}  // namespace vardex

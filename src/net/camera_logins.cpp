#include "net/camera_logins.h"

namespace vardex {

CameraLogins& CameraLogins::all() {
    static CameraLogins logins;
    return logins;
}

CameraLogins::Key CameraLogins::keyOf(const Url& camera, const Credentials& login) {
    return {camera.place().toLower(), {login.user, login.password}};
}

Refusal CameraLogins::refusal(const Url& camera, const Credentials& login) const {
    const std::lock_guard guard(mutex_);
    const auto known = logins_.find(keyOf(camera, login));
    return known == logins_.end() ? Refusal::None
                                  : known->second.refusal(camera.requestTarget(), tickMs());
}

bool CameraLogins::isRight(const Url& camera, const Credentials& login) const {
    const std::lock_guard guard(mutex_);
    const auto known = logins_.find(keyOf(camera, login));
    return known != logins_.end() && known->second.isRight();
}

bool CameraLogins::mayLogIn(const Url& camera, const Credentials& login, const StopToken& stop) {
    using Verdict = CameraLogin::Verdict;
    const std::int64_t asked = tickMs();
    std::unique_lock lock(mutex_);
    CameraLogin& known = logins_[keyOf(camera, login)];
    Verdict verdict = Verdict::Wait;
    const auto isDecided = [&] {
        verdict = known.ask(camera.requestTarget(), asked, tickMs());
        return verdict != Verdict::Wait;
    };
    // Looks again each second, too: the other source may never get an answer.
    while (!answered_.wait_for(lock, stop, std::chrono::seconds(1), isDecided) &&
           !stop.stop_requested()) {
    }
    return verdict == Verdict::LogIn;
}

void CameraLogins::tell(const Url& camera, const Credentials& login, CameraLogin::Answer answer) {
    const std::lock_guard guard(mutex_);
    logins_[keyOf(camera, login)].tell(camera.requestTarget(), answer, tickMs());
    answered_.notify_all();
}

void CameraLogins::hurry(const Url& camera) {
    const std::lock_guard guard(mutex_);
    if (const auto known = logins_.find(keyOf(camera, camera.login())); known != logins_.end())
        known->second.hurry(camera.requestTarget());
}

}  // namespace vardex

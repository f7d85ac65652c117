#include "net/camera_logins.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <cstdlib>

#include "runtime/key_store.h"

namespace vardex {

namespace {

const String kRefused = u"refused-logins"_s;

/// Ticks start again with the computer; the clock goes on.
std::int64_t clockAheadOfTicks() { return QDateTime::currentMSecsSinceEpoch() - tickMs(); }

}  // namespace

CameraLogins& CameraLogins::all() {
    static CameraLogins logins;
    return logins;
}

CameraLogins::Key CameraLogins::keyOf(const Url& camera, const Credentials& login) {
    const StringList parts{camera.place().toLower(), login.user, login.password};
    constexpr int kEnough = 16;
    return QCryptographicHash::hash(toByteString(parts.join(u'\n')), QCryptographicHash::Sha256)
        .toHex()
        .left(kEnough);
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

bool CameraLogins::mayLogIn(const Url& camera, const Credentials& login,
                            CameraLogin::Question question, const StopToken& stop) {
    using Verdict = CameraLogin::Verdict;
    const std::int64_t asked = tickMs();
    std::unique_lock lock(mutex_);
    CameraLogin& known = logins_[keyOf(camera, login)];
    Verdict verdict = Verdict::Wait;
    const auto isDecided = [&] {
        verdict = known.ask(camera.requestTarget(), asked, tickMs(), question);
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

void CameraLogins::load(const KeyStore& keys) {
    // Recorders count wrong passwords for about half an hour.
    constexpr std::int64_t kCounts = 30 * 60'000;
    const std::int64_t ahead = clockAheadOfTicks(), now = tickMs();
    const std::lock_guard guard(mutex_);
    for (auto& [key, login] : logins_) login = {};  // another instance may have had more luck
    for (const ByteString& line : keys.get(kRefused).split('\n')) {
        const QList<ByteString> parts = line.split(' ');
        if (parts.size() != 5) continue;
        const auto tick = [&](int part) { return parts[part].toLongLong() - ahead; };
        const CameraLogin::Pause pause{parts[1].toInt(), tick(2), tick(3), tick(4)};
        if (std::abs(now - pause.last) < kCounts)
            logins_.insert_or_assign(parts[0], CameraLogin(pause));
    }
}

void CameraLogins::store(KeyStore& keys) const {
    const std::int64_t ahead = clockAheadOfTicks();
    ByteString text;
    {
        const std::lock_guard guard(mutex_);
        for (const auto& [key, login] : logins_) {
            const CameraLogin::Pause pause = login.pause();
            if (pause.refusals == 0) continue;
            text += key + ' ' + ByteString::number(pause.refusals);
            for (const qlonglong tick : {pause.first, pause.last, pause.until})
                text += ' ' + ByteString::number(tick + ahead);
            text += '\n';
        }
    }
    if (text != keys.get(kRefused)) keys.put(kRefused, text);
}

}  // namespace vardex

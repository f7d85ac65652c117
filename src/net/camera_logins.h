#pragma once

#include <condition_variable>
#include <mutex>

#include "net/camera_login.h"
#include "net/url.h"
#include "runtime/thread.h"

namespace vardex {

class KeyStore;

/// The logins of all cameras: every request to a camera, from a source or a window, follows the
/// rules of CameraLogin.
class CameraLogins {
public:
    /// The logins that all sources share.
    static CameraLogins& all();

    /// Why this login is not sent to this address now; None if it can be.
    Refusal refusal(const Url& camera, const Credentials& login) const;
    /// Whether a request may bring the login along before the camera asks for it.
    bool isRight(const Url& camera, const Credentials& login) const;
    /// Whether the login may be sent now; `question` says whether the camera has just asked for it.
    /// Waits while another source logs in for all. If true, report the answer with tell().
    bool mayLogIn(const Url& camera, const Credentials& login, CameraLogin::Question question,
                  const StopToken& stop);
    void tell(const Url& camera, const Credentials& login, CameraLogin::Answer answer);
    /// The user wants the camera at this address to be asked now.
    void hurry(const Url& camera);

    // Refused logins outlive a restart. Otherwise, people who restart because their cameras are
    // dark would have the account locked.
    void load(const KeyStore& keys);
    void store(KeyStore& keys) const;

private:
    /// Of the address and the login; it tells nobody the password.
    using Key = ByteString;
    static Key keyOf(const Url& camera, const Credentials& login);

    mutable std::mutex mutex_;
    std::condition_variable_any answered_;
    std::map<Key, CameraLogin> logins_;
};

}  // namespace vardex

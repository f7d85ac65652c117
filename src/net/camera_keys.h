#pragma once

#include "net/url.h"
#include "runtime/key_store.h"

struct x509_store_ctx_st;

namespace vardex {

/// Nearly all cameras have a certificate of their own, for which nobody vouches. They are known by
/// their keys, by host and port: the first key that a camera in one's own network shows is
/// remembered. Another one later, and an unknown one on the internet, is refused until a person
/// says that it is right.
class CameraKeys {
public:
    /// Those that all sources share.
    static CameraKeys& all();
    /// Without it they are remembered as long as the program runs.
    void load(const String& path) { known_.load(path); }

    enum class Voucher {
        Authority,   ///< the certificate is valid for the host
        OwnNetwork,  ///< nobody, but no stranger could come in between at the first time
        Nobody,
    };
    bool accepts(const Url& camera, const ByteString& key, Voucher voucher);
    /// The same for a connection that OpenSSL is about to trust or not.
    bool accepts(const Url& camera, x509_store_ctx_st* connection, bool isInOwnNetwork);

    /// Whether the camera's last key was refused.
    bool isRefused(const Url& camera) const;
    /// That key is right.
    void acceptRefused(const Url& camera);

private:
    KeyStore known_;
    mutable std::mutex mutex_;
    QMap<String, ByteString> refused_;
};

}  // namespace vardex

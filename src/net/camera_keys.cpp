#include "net/camera_keys.h"

#include <openssl/sha.h>
#include <openssl/x509v3.h>

#include "net/authorities.h"

namespace vardex {
namespace {

String placeOf(const Url& camera) { return camera.place().toLower(); }

String withoutLogin(const Url& address) { return address.withLogin({}).text(); }

bool isVouchedFor(X509_STORE_CTX* connection, const Url& camera) {
    X509_STORE* trusted = X509_STORE_CTX_get0_store(connection);
    X509_STORE_load_file(trusted, Authorities::file().constData());
    X509_STORE_load_path(trusted, Authorities::folder().constData());
    const ByteString host = toByteString(camera.host());
    X509_VERIFY_PARAM* wanted = X509_STORE_CTX_get0_param(connection);
    const bool isWanted = X509_VERIFY_PARAM_set1_ip_asc(wanted, host.constData()) == 1 ||
                          X509_VERIFY_PARAM_set1_host(wanted, host.constData(), 0) == 1;
    return isWanted && X509_verify_cert(connection) == 1;
}

/// A fingerprint of the public key: a camera may renew the certificate around it.
ByteString keyOf(X509_STORE_CTX* connection) {
    const X509* certificate = X509_STORE_CTX_get0_cert(connection);
    unsigned char* bytes = nullptr;
    const int size = certificate ? i2d_X509_PUBKEY(X509_get_X509_PUBKEY(certificate), &bytes) : 0;
    if (size <= 0) return {};
    ByteString fingerprint(SHA256_DIGEST_LENGTH, 0);
    SHA256(bytes, static_cast<std::size_t>(size),
           reinterpret_cast<unsigned char*>(fingerprint.data()));
    OPENSSL_free(bytes);
    return fingerprint;
}

}  // namespace

CameraKeys& CameraKeys::all() {
    static CameraKeys keys;
    return keys;
}

bool CameraKeys::accepts(const Url& camera, const ByteString& key, Voucher voucher) {
    if (key.isEmpty()) return false;
    const String place = placeOf(camera);
    const ByteString known = known_.get(place);
    const bool isRight = key == known || voucher == Voucher::Authority ||
                         (known.isEmpty() && voucher == Voucher::OwnNetwork);
    if (isRight && key != known) known_.put(place, key);
    const std::lock_guard guard(mutex_);
    if (isRight)
        refused_.remove(place);
    else
        refused_[place] = key;
    return isRight;
}

bool CameraKeys::accepts(const Url& camera, x509_store_ctx_st* connection, bool isInOwnNetwork) {
    const ByteString key = keyOf(connection);
    const bool isKnown = key == known_.get(placeOf(camera));
    const Voucher voucher = !isKnown && isVouchedFor(connection, camera) ? Voucher::Authority
                            : isInOwnNetwork                             ? Voucher::OwnNetwork
                                                                         : Voucher::Nobody;
    const bool isRight = accepts(camera, key, voucher);
    if (isRight) X509_STORE_CTX_set_error(connection, X509_V_OK);
    return isRight;
}

void CameraKeys::noteRefusal(const Url& address, const Url& camera) {
    const std::lock_guard guard(mutex_);
    redirected_[withoutLogin(address)] = placeOf(camera);
}

String CameraKeys::refusedPlace(const Url& address) const {
    return redirected_.value(withoutLogin(address), placeOf(address));
}

bool CameraKeys::isRefused(const Url& address) const {
    const std::lock_guard guard(mutex_);
    return refused_.contains(refusedPlace(address));
}

void CameraKeys::acceptRefused(const Url& address) {
    String place;
    ByteString key;
    {
        const std::lock_guard guard(mutex_);
        place = refusedPlace(address);
        key = refused_.take(place);
    }
    if (!key.isEmpty()) known_.put(place, key);
}

}  // namespace vardex

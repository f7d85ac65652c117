#include "support/test_certificates.h"

#include <arpa/inet.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <cstdio>

#include "runtime/paths.h"

namespace vardex {
namespace {

constexpr char kVariable[] = "SSL_CERT_FILE";

template <class Write>
void save(const String& path, Write write) {
    std::FILE* file = std::fopen(toByteString(path).constData(), "w");
    write(file);
    std::fclose(file);
}

template <class Read>
auto load(const String& path, Read read) {
    std::FILE* file = std::fopen(toByteString(path).constData(), "r");
    auto* result = read(file, nullptr, nullptr, nullptr);
    std::fclose(file);
    return result;
}

void extend(X509* certificate, int kind, const ByteString& value) {
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value.constData());
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
}

/// Signed by the issuer, or by itself as an authority when there is none.
TestCertificates::Files make(const String& name, const TestCertificates::Files* issuer) {
    static int serial = 0;
    const String base = PathTools::join(Paths::temporary(), u"certificate-%1"_s.arg(++serial));
    const TestCertificates::Files files{base + u".pem"_s, base + u".key"_s};
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), serial);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -86400);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 86400);
    X509_set_pubkey(certificate, key);
    X509_NAME* subject = X509_get_subject_name(certificate);
    const ByteString text = toByteString(name);
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char*>(text.constData()), -1, -1, 0);
    if (issuer) {
        in_addr address{};
        const bool isAddress = inet_pton(AF_INET, text.constData(), &address) == 1;
        extend(certificate, NID_subject_alt_name, (isAddress ? "IP:" : "DNS:") + text);
        X509* authority = load(issuer->certificate, PEM_read_X509);
        EVP_PKEY* signing = load(issuer->key, PEM_read_PrivateKey);
        X509_set_issuer_name(certificate, X509_get_subject_name(authority));
        X509_sign(certificate, signing, EVP_sha256());
        X509_free(authority);
        EVP_PKEY_free(signing);
    } else {
        extend(certificate, NID_basic_constraints, "critical,CA:TRUE");
        X509_set_issuer_name(certificate, subject);
        X509_sign(certificate, key, EVP_sha256());
    }
    save(files.certificate, [&](std::FILE* file) { PEM_write_X509(file, certificate); });
    save(files.key, [&](std::FILE* file) {
        PEM_write_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr);
    });
    X509_free(certificate);
    EVP_PKEY_free(key);
    return files;
}

}  // namespace

TestCertificates::TestCertificates()
    : authority_(make(u"Test authority"_s, nullptr)), before_(qgetenv(kVariable)) {
    qputenv(kVariable, toByteString(authority_.certificate));
}

TestCertificates::~TestCertificates() {
    if (before_.isEmpty())
        qunsetenv(kVariable);
    else
        qputenv(kVariable, before_);
}

TestCertificates::Files TestCertificates::issue(const String& host) const {
    return make(host, &authority_);
}

}  // namespace vardex

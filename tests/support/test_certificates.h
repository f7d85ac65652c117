#pragma once

#include "runtime/text.h"

namespace vardex {

/// An authority that this process trusts while the object lives, and certificates that it issues.
/// Libraries that do not follow SSL_CERT_FILE take authority() as their file.
class TestCertificates {
public:
    TestCertificates();
    ~TestCertificates();
    TestCertificates(const TestCertificates&) = delete;
    TestCertificates& operator=(const TestCertificates&) = delete;

    struct Files {
        String certificate, key;
    };
    /// For a name or a dotted address.
    Files issue(const String& host) const;
    const String& authority() const { return authority_.certificate; }

private:
    Files authority_;
    ByteString before_;
};

}  // namespace vardex

#pragma once

#include "runtime/text.h"

namespace vardex {

/// The parts of an address, as they are written: nothing is decoded. A text without a scheme has
/// none of them.
class Url {
public:
    Url() = default;
    explicit Url(const String& text);

    const String& scheme() const { return scheme_; }
    const String& host() const { return host_; }
    /// The standard port of the scheme when the address names none; 0 for an unknown scheme.
    int port() const { return port_; }
    const String& user() const { return user_; }
    const String& password() const { return password_; }
    /// The path up to and including its last "/".
    const String& directory() const { return directory_; }
    const String& fileName() const { return fileName_; }
    /// With its "?".
    const String& query() const { return query_; }
    /// With its "#".
    const String& fragment() const { return fragment_; }

    /// Everything behind the host.
    String requestTarget() const { return directory_ + fileName_ + query_ + fragment_; }

    /// "host:port", for the log: the rest of a camera's address often holds its password.
    String place() const;

    /// As a request names it: the port only where it is not the usual one.
    String hostInRequest() const;

    /// The same place with this log-in, or without one. Both are as people know them: nothing is
    /// encoded.
    Url withLogin(const String& user, const String& password) const;

    /// The whole address, as it was written.
    String text() const;

    /// http or https.
    bool isWeb() const;
    bool isSecure() const;
    bool hasStandardPort() const;

    /// Where a link in the document of this address leads. Within the same host user and password
    /// go along.
    Url resolve(const String& link) const;

    bool operator==(const Url&) const = default;

private:
    String scheme_, host_, user_, password_, directory_, fileName_, query_, fragment_;
    int port_ = 0;
};

/// How texts are written in addresses and forms.
namespace UrlTools {

/// For form bodies and queries: a blank becomes "+", letters, digits and "-_.*" stay.
ByteString formEncode(const ByteString& bytes);
ByteString formEncode(const String& text);
/// Undoes formEncode; an escape that is none stays as it is.
ByteString percentDecode(const ByteString& bytes);
/// Decodes all escapes to bytes, and these as UTF-8. "+" stays.
String decodeUtf8Escapes(const ByteString& bytes);
/// Escapes what would break a request line: blanks, control characters and what is not ASCII.
ByteString encodeTarget(const String& target);
/// An address as everybody may read it. Any other text stays as it is.
String withoutPassword(const String& address);

}  // namespace UrlTools

}  // namespace vardex

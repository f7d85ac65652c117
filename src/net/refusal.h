#pragma once

namespace vardex {

/// Why a server refuses us, or we refuse the server.
enum class Refusal {
    None,
    LoginMissing,  ///< it wants a user name and password, and there are none
    LoginRefused,  ///< it has refused them just now, as many cameras do while they start
    LoginWrong,    ///< it has refused them again after a minute
    LoginKind,     ///< it wants a Digest login, but its headers can only be read without libcurl
    Picture,       ///< it accepts the login, but not for this picture
    Busy,
    Certificate,  ///< its certificate is not trusted: it may be a different server
    Encryption,   ///< it only knows old, unsafe encryption
};

}  // namespace vardex

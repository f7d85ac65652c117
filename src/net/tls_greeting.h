#pragma once

namespace vardex {

/// The kinds of key exchange that our TLS greetings offer. OpenSSL's own choice makes a greeting
/// longer than a network packet, and some cameras and mail servers read only the first one.
inline constexpr char kKeyExchanges[] = "X25519:P-256:P-384:P-521";

}  // namespace vardex

#pragma once

#include "runtime/text.h"

/// The authorities whose certificates are trusted: the system's, or those that the variables
/// SSL_CERT_FILE and SSL_CERT_DIR name. Reading them all takes longer than a camera's picture.
namespace vardex::Authorities {

ByteString file();
ByteString folder();

}  // namespace vardex::Authorities

#include "net/authorities.h"

#include <curl/curl.h>

namespace vardex {
namespace {

ByteString chosen(const char* variable, const char* standard) {
    const ByteString path = qgetenv(variable);
    return path.isEmpty() ? ByteString(standard) : path;
}

}  // namespace

ByteString Authorities::file() {
    return chosen("SSL_CERT_FILE", curl_version_info(CURLVERSION_NOW)->cainfo);
}

ByteString Authorities::folder() {
    return chosen("SSL_CERT_DIR", curl_version_info(CURLVERSION_NOW)->capath);
}

}  // namespace vardex

#pragma once

#include <curl/curl.h>

#include "net/sending.h"
#include "runtime/thread.h"

namespace vardex {

/// One transfer by libcurl. A stop ends it at once, and so does a server that falls silent.
class CurlTransfer {
public:
    /// The words that tell libcurl which protocols it may speak, like "http,https".
    explicit CurlTransfer(const char* protocols);
    ~CurlTransfer();
    CurlTransfer(const CurlTransfer&) = delete;
    CurlTransfer& operator=(const CurlTransfer&) = delete;

    template <class Value>
    void set(CURLoption option, Value value) {
        curl_easy_setopt(easy_, option, value);
    }
    /// A text that libcurl copies.
    void set(CURLoption option, const String& value) {
        curl_easy_setopt(easy_, option, toByteString(value).constData());
    }
    /// As CURLE_ABORTED_BY_CALLBACK a stop, as CURLE_OPERATION_TIMEDOUT a server that took too
    /// long.
    CURLcode run(const StopToken& stop, const SendTimes& times);

    long number(CURLINFO info) const;
    String text(CURLINFO info) const;
    /// What the server said besides the content: header lines, the answers of an FTP server.
    const ByteString& header() const { return header_; }
    /// The beginning of the content.
    const ByteString& body() const { return body_; }

private:
    CURL* easy_;
    CURLM* multi_;
    ByteString header_, body_;
};

/// What a code means when the server itself has not said no.
SendResult connectionFailure(CURLcode code, const String& host);

}  // namespace vardex

#pragma once

#include <curl/curl.h>

#include <functional>
#include <optional>

#include "net/sending.h"
#include "net/url.h"
#include "runtime/thread.h"

namespace vardex {

/// How the program names itself to servers.
inline constexpr char kUserAgent[] = "Vardex";

/// One transfer by libcurl, or several after each other. A stop ends it at once, and so does a
/// server that falls silent.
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
    void set(CURLoption option, const String& value) { set(option, toByteString(value)); }
    void set(CURLoption option, const ByteString& value) { set(option, value.constData()); }
    /// Whom a transfer may speak to. What a server on the internet has sent us to must not lie in
    /// the home network: there, more is open to this computer than to strangers.
    enum class Reach { Everybody, Internet };
    /// Where on the web to, through the system's proxy. A login in the address is left out.
    void setAddress(const Url& url, Reach reach = Reach::Everybody);
    /// What holds where this server sends us: the address counts that was really connected to.
    Reach reachFromHere() const { return isOnInternet_ ? Reach::Internet : Reach::Everybody; }
    /// What the request line says of the address.
    static ByteString targetOf(const Url& url);
    /// Lines of "Name: value"; "Name:" leaves out one that libcurl would write itself.
    void setHeaders(const std::vector<ByteString>& lines);

    /// As CURLE_ABORTED_BY_CALLBACK a stop, as CURLE_OPERATION_TIMEDOUT a server that took too
    /// long.
    CURLcode run(const StopToken& stop, const SendTimes& times);

    // The same in steps, for what is read while it comes.
    void begin(const StopToken& stop);
    /// Lets another stop end the waiting from now on.
    void setStop(const StopToken& stop);
    /// Answers like run(), as soon as there is enough; the next call goes on from there.
    CURLcode proceed(const SendTimes& times, const std::function<bool()>& isEnough);
    /// True when nothing more will come.
    bool isOver() const { return result_.has_value(); }
    /// Hangs up.
    void end();
    /// How many connections were opened until now.
    int connections() const { return connections_; }

    long number(CURLINFO info) const;
    String text(CURLINFO info) const;
    /// What the server said besides the content: header lines, the answers of an FTP server.
    const ByteString& header() const { return header_; }
    /// The beginning of the content.
    const ByteString& body() const { return body_; }

private:
    static curl_socket_t openSocket(void* self, curlsocktype, curl_sockaddr* address);

    CURL* easy_;
    CURLM* multi_;
    curl_slist* headers_ = nullptr;
    StopToken stop_;
    std::optional<StopFd> stopFd_;
    std::optional<CURLcode> result_;
    int connections_ = 0;
    Reach reach_ = Reach::Everybody;
    bool hasProxy_ = false, isOnInternet_ = false;
    ByteString header_, body_;
};

/// What a code means when the server itself has not said no.
SendResult connectionFailure(CURLcode code, const String& host);

}  // namespace vardex

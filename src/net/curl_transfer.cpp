#include "net/curl_transfer.h"

#include <algorithm>

#include "texts/sending_texts.h"

namespace vardex {
namespace {

/// Nobody reads more of what a server says; one that goes on is cut off.
constexpr qsizetype kMostKept = 64 << 10;

std::size_t keep(char* bytes, std::size_t size, std::size_t count, void* target) {
    auto& kept = *static_cast<ByteString*>(target);
    const auto length = static_cast<qsizetype>(size * count);
    kept.append(bytes, std::min(length, kMostKept - kept.size()));
    return kept.size() == kMostKept ? 0 : size * count;
}

}  // namespace

CurlTransfer::CurlTransfer(const char* protocols) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    (void)ready;
    easy_ = curl_easy_init();
    multi_ = curl_multi_init();
    set(CURLOPT_PROTOCOLS_STR, protocols);
    set(CURLOPT_NOSIGNAL, 1L);
    // A name server that does not answer must not hold up the end.
    set(CURLOPT_QUICK_EXIT, 1L);
    set(CURLOPT_HEADERFUNCTION, keep);
    set(CURLOPT_HEADERDATA, &header_);
    set(CURLOPT_WRITEFUNCTION, keep);
    set(CURLOPT_WRITEDATA, &body_);
    if (const ByteString trusted = qgetenv("SSL_CERT_FILE"); !trusted.isEmpty())
        set(CURLOPT_CAINFO, trusted.constData());
}

CurlTransfer::~CurlTransfer() {
    curl_multi_remove_handle(multi_, easy_);
    curl_easy_cleanup(easy_);
    curl_multi_cleanup(multi_);
}

CURLcode CurlTransfer::run(const StopToken& stop, const SendTimes& times) {
    // Its own limits would count a slow login as no connection.
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(times.whole.count()));
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, static_cast<long>(times.whole.count() / 1000 + 1));
    const StopFd stopFd(stop);
    const std::int64_t begin = tickMs(), end = begin + times.whole.count();
    std::int64_t silentUntil = begin + times.reply.count();
    curl_multi_add_handle(multi_, easy_);
    for (int running = 1;;) {
        if (curl_multi_perform(multi_, &running) != CURLM_OK) return CURLE_OUT_OF_MEMORY;
        if (running == 0) break;
        curl_off_t connected = 0;
        curl_easy_getinfo(easy_, CURLINFO_CONNECT_TIME_T, &connected);
        const std::int64_t limit = connected > 0 ? silentUntil : begin + times.connect.count();
        const std::int64_t wait = std::min(end, limit) - tickMs();
        if (wait <= 0) return CURLE_OPERATION_TIMEDOUT;
        curl_waitfd stopping{stopFd.fd(), CURL_WAIT_POLLIN, 0};
        int events = 0;
        curl_multi_poll(multi_, &stopping, 1, static_cast<int>(wait), &events);
        if (stop.stop_requested()) return CURLE_ABORTED_BY_CALLBACK;
        if (events > 0) silentUntil = tickMs() + times.reply.count();
    }
    int waiting = 0;
    const CURLMsg* message = curl_multi_info_read(multi_, &waiting);
    return message ? message->data.result : CURLE_OUT_OF_MEMORY;
}

long CurlTransfer::number(CURLINFO info) const {
    long value = 0;
    curl_easy_getinfo(easy_, info, &value);
    return value;
}

String CurlTransfer::text(CURLINFO info) const {
    const char* value = nullptr;
    curl_easy_getinfo(easy_, info, &value);
    return toString(value);
}

SendResult connectionFailure(CURLcode code, const String& host) {
    namespace T = SendingTexts;
    using Outcome = SendResult::Outcome;
    switch (code) {
        case CURLE_ABORTED_BY_CALLBACK:
            return {Outcome::Stopped, T::stopped};
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_RESOLVE_PROXY:
        case CURLE_COULDNT_CONNECT:
            return {Outcome::Unreachable, T::unreachable(host)};
        case CURLE_OPERATION_TIMEDOUT:
            return {Outcome::Unreachable, T::silent(host)};
        case CURLE_PEER_FAILED_VERIFICATION:
            return {Outcome::Unreachable, T::untrusted(host)};
        default:
            return {Outcome::Unreachable, T::hungUp(host)};
    }
}

}  // namespace vardex

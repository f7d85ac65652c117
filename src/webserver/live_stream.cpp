#include "webserver/live_stream.h"

namespace vardex::LiveStream {

namespace {
constexpr char kOpening[] = "--vardex-picture\r\n";
constexpr char kHead[] =
    "HTTP/1.1 200 OK\r\n"
    "Cache-Control: no-store\r\n"
    "Referrer-Policy: no-referrer\r\n"
    "Connection: close\r\n"
    "Content-Type: multipart/x-mixed-replace; boundary=vardex-picture\r\n"
    "\r\n";
}  // namespace

ByteString part(const ByteString& picture, bool base64) {
    if (picture.isEmpty()) return {};
    // The length is that of the picture itself in both forms.
    return "Content-Type: image/jpeg\r\nContent-Length: " + ByteString::number(picture.size()) +
           "\r\n\r\n" + (base64 ? picture.toBase64() : picture) + "\r\n" + kOpening;
}

void run(HttpConnection& connection, Milliseconds interval, const NextPart& next) {
    connection.preferNewest();
    if (!connection.send(ByteString(kHead) + kOpening)) return;
    for (;;) {
        const std::int64_t begin = tickMs();
        const std::optional<ByteString> part = next();
        if (!part || !connection.send(*part)) return;
        const std::int64_t due = begin + interval.count();
        if (!connection.pause(Milliseconds(std::max<std::int64_t>(due - tickMs(), 0)))) return;
    }
}

}  // namespace vardex::LiveStream

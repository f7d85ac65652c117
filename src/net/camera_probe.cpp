#include "net/camera_probe.h"

#include "net/tcp_stream.h"

namespace vardex::CameraProbe {

namespace {

constexpr Milliseconds kConnectLimit{5000}, kSilenceLimit{2500}, kAnswerLimit{10000};
constexpr qsizetype kMostBytes = 16 * 1024;

ByteString requestFor(const Url& url) {
    const String target = url.requestTarget();
    return "GET " + UrlTools::encodeTarget(target.isEmpty() ? u"/"_s : target) +
           " HTTP/1.0\r\nHost: " + toByteString(url.hostInRequest()) + "\r\n\r\n";
}

}  // namespace

bool isOpen(const String& host, int port, const StopToken& stop) {
    return TcpStream().connect(host, port, kConnectLimit, stop);
}

bool sendsPicture(const Url& url, const StopToken& stop) {
    TcpStream stream;
    if (!stream.connect(url.host(), url.port(), kConnectLimit, stop) ||
        !stream.writeAll(requestFor(url), kSilenceLimit))
        return false;
    const std::int64_t end = tickMs() + kAnswerLimit.count();
    ByteString answer;
    Verdict verdict = Verdict::Undecided;
    while (verdict == Verdict::Undecided && tickMs() < end) {
        char buffer[4096];
        const TcpStream::Moved moved = stream.read(buffer, sizeof buffer, kSilenceLimit);
        if (moved.state != TcpStream::State::Ready) break;
        verdict = judge(answer.append(buffer, moved.count));
    }
    return verdict == Verdict::Camera;
}

Verdict judge(const ByteString& answer) {
    const qsizetype lineEnd = answer.indexOf('\n');
    if (lineEnd >= 0) {
        const QByteArrayList words = answer.left(lineEnd).simplified().split(' ');
        if (words.size() < 2 || !words[0].startsWith("HTTP/") || words[1] != "200")
            return Verdict::Other;
        if (answer.left(kMostBytes).contains("\xFF\xD8\xFF")) return Verdict::Camera;
    }
    return answer.size() < kMostBytes ? Verdict::Undecided : Verdict::Other;
}

}  // namespace vardex::CameraProbe

#include "capture/network/camera_connection.h"

#include "net/http_header.h"
#include "runtime/log.h"

namespace vardex {

ByteString CameraConnection::nextPicture(const String& url, const StopToken& interrupt) {
    if (url != url_) close();
    url_ = url;
    if (stream_) return nextPart(interrupt);

    line_.emplace();
    const bool answered = client_.sendRequest(url, {.timeout = kAnswerLimit, .stop = interrupt});
    if (interrupt.stop_requested()) {
        close();
        return {};
    }
    if (answering_ != answered)
        writeLog(QStringLiteral("Camera %1 %2")
                     .arg(withoutUserInfo(url), answered ? QStringLiteral("answers again")
                                                         : QStringLiteral("does not answer")));
    answering_ = answered;
    const ByteString boundary =
        HttpHeader::parameter(client_.headerValue("Content-Type"), "boundary");
    if (answered && !boundary.isEmpty()) {
        stream_.emplace(boundary);
        return nextPart(interrupt);
    }
    const ByteString picture = answered ? client_.readRest(kDataLimit) : ByteString();
    close();
    return picture;
}

ByteString CameraConnection::nextPart(const StopToken& interrupt) {
    client_.setStop(interrupt);
    for (;;) {
        if (const auto part = stream_->next()) {
            if (!part->isEmpty()) return *part;
            continue;
        }
        const ByteString bytes = client_.readBody(1 << 16, kDataLimit);
        if (interrupt.stop_requested()) return {};
        stream_->add(bytes);
        if (bytes.isEmpty() || stream_->isTooLarge()) {
            logDebug(
                QStringLiteral("The stream of camera %1 broke off").arg(withoutUserInfo(url_)));
            close();
            return {};
        }
    }
}

void CameraConnection::close() {
    client_.close();
    stream_.reset();
    line_.reset();
}

}  // namespace vardex

#include "net/plain_socket.h"

#include <sys/socket.h>

namespace vardex {

bool PlainSocket::connect(const String& host, int port, Milliseconds limit, const StopToken& stop) {
    close();
    broken_ = false;
    mode_ = Mode::Blocking;
    auto stream = std::make_shared<TcpStream>();
    if (!stream->connect(host, port, limit, stop)) return false;
    stream_ = std::move(stream);
    return true;
}

bool PlainSocket::startTls(const String& host, Milliseconds limit) {
    return stream_ && stream_->startTls(host, limit);
}

bool PlainSocket::setMode(Mode mode) {
    if (isOpen()) mode_ = mode;
    return isOpen();
}

int PlainSocket::receive(char* buffer, int size) {
    return isOpen() ? count(stream_->read(buffer, size, limit())) : 0;
}

int PlainSocket::send(const char* data, int length) {
    return isOpen() ? count(stream_->write(data, length, limit())) : 0;
}

int PlainSocket::count(const TcpStream::Moved& moved) {
    if (moved.state == TcpStream::State::Ready) return moved.count;
    if (moved.state == TcpStream::State::TimedOut) return 0;
    broken_ = moved.state != TcpStream::State::Stopped;
    return -1;
}

Milliseconds PlainSocket::limit() const {
    return mode_ == Mode::Blocking ? Milliseconds(std::chrono::hours(24)) : Milliseconds(0);
}

bool PlainSocket::shutdownBoth() { return isOpen() && shutdown(descriptor(), SHUT_RDWR) == 0; }

void PlainSocket::close() { stream_.reset(); }

}  // namespace vardex

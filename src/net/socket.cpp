#include "net/socket.h"

namespace vardex {
namespace {

int countOf(const TcpStream::Moved& moved) {
    if (moved.state == TcpStream::State::Closed) return 0;
    return moved.state == TcpStream::State::Ready ? moved.count : -1;
}

}  // namespace

bool Socket::connectTo(const String& host, int port, Security security) {
    host_ = host;
    return stream_.connect(host, port, TcpStream::kConnectLimit, stop_) &&
           (security == Security::Plain || startTls());
}

bool Socket::startTls(const String& host) {
    return stream_.startTls(host.isEmpty() ? host_ : host, TcpStream::kConnectLimit);
}

int Socket::sendWait(const char* data, int length, Milliseconds limit) {
    return countOf(stream_.write(data, length, limit));
}

int Socket::receiveWait(char* buffer, int size, Milliseconds limit) {
    return countOf(stream_.read(buffer, size, limit));
}

int Socket::sendAll(const ByteString& data) {
    return stream_.writeAll(data, kSendLimit) ? static_cast<int>(data.size()) : -1;
}

}  // namespace vardex

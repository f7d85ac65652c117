#include "support/loopback_server.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "support/unread_bytes.h"

namespace vardex {

LoopbackConnection::LoopbackConnection(int descriptor, StopToken stop)
    : fd_(descriptor), stop_(std::move(stop)), stopFd_(stop_) {}

bool LoopbackConnection::startTls(const String& certificate, const String& key) {
    std::signal(SIGPIPE, SIG_IGN);  // OpenSSL writes to peers that are gone
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_set_mode(context, SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    SSL_CTX_use_certificate_chain_file(context, toByteString(certificate).constData());
    SSL_CTX_use_PrivateKey_file(context, toByteString(key).constData(), SSL_FILETYPE_PEM);
    ssl_ = SSL_new(context);
    SSL_CTX_free(context);
    SSL_set_fd(ssl_, fd_);
    const std::int64_t deadline = tickMs() + 10000;
    for (;;) {
        const int result = SSL_accept(ssl_);
        if (result == 1) return true;
        const int error = SSL_get_error(ssl_, result);
        const bool again = error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE;
        if (!again || !wait(error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT, deadline)) break;
    }
    SSL_free(ssl_);
    ssl_ = nullptr;
    close();
    return false;
}

LoopbackConnection::~LoopbackConnection() { close(); }

void LoopbackConnection::close() {
    // Without SSL_shutdown, like many cameras.
    SSL_free(ssl_);
    ssl_ = nullptr;
    if (fd_ >= 0) ::close(fd_);
    fd_ = -1;
}

bool LoopbackConnection::wait(short events, std::int64_t deadline) {
    pollfd fds[] = {{fd_, events, 0}, {stopFd_.fd(), POLLIN, 0}};
    const std::int64_t left = std::max<std::int64_t>(0, deadline - tickMs());
    return poll(fds, 2, static_cast<int>(left)) > 0 && !fds[1].revents;
}

bool LoopbackConnection::send(const ByteString& bytes) {
    const std::int64_t deadline = tickMs() + 600'000;
    for (qsizetype sent = 0; sent < bytes.size();) {
        if (fd_ < 0) return false;
        const char* data = bytes.constData() + sent;
        const auto size = static_cast<std::size_t>(bytes.size() - sent);
        short events = POLLOUT;
        ssize_t count = 0;
        if (ssl_) {
            count = SSL_write(ssl_, data, static_cast<int>(size));
            if (count <= 0) {
                const int error = SSL_get_error(ssl_, static_cast<int>(count));
                if (error == SSL_ERROR_WANT_READ)
                    events = POLLIN;
                else if (error != SSL_ERROR_WANT_WRITE)
                    return !(isGone_ = true);
            }
        } else {
            count = ::send(fd_, data, size, MSG_NOSIGNAL);
            if (count < 0 && errno != EAGAIN) return !(isGone_ = true);
        }
        if (count > 0)
            sent += count;
        else if (!wait(events, deadline))
            return false;
    }
    return true;
}

bool LoopbackConnection::waitUntilRead() {
    sockaddr_in own{}, peer{};
    socklen_t size = sizeof own;
    if (fd_ < 0 || getsockname(fd_, reinterpret_cast<sockaddr*>(&own), &size) != 0 ||
        getpeername(fd_, reinterpret_cast<sockaddr*>(&peer), &size) != 0)
        return false;
    while (unreadBytes(ntohs(peer.sin_port), ntohs(own.sin_port)) > 0)
        if (!pause(Milliseconds(1))) return false;
    return true;
}

ByteString LoopbackConnection::receive(Milliseconds limit) {
    if (!surplus_.isEmpty()) return std::exchange(surplus_, {});
    const std::int64_t deadline = tickMs() + limit.count();
    char buffer[65536];
    while (fd_ >= 0) {
        short events = POLLIN;
        ssize_t count = 0;
        if (ssl_) {
            count = SSL_read(ssl_, buffer, sizeof buffer);
            if (count <= 0) {
                const int error = SSL_get_error(ssl_, static_cast<int>(count));
                if (error == SSL_ERROR_WANT_WRITE)
                    events = POLLOUT;
                else if (error != SSL_ERROR_WANT_READ)
                    isGone_ = true;
            }
        } else {
            count = ::recv(fd_, buffer, sizeof buffer, 0);
            isGone_ = count == 0 || (count < 0 && errno != EAGAIN);
        }
        if (count > 0) return {buffer, static_cast<qsizetype>(count)};
        if (isGone_ || !wait(events, deadline)) return {};
    }
    return {};
}

ByteString LoopbackConnection::receiveUntil(const ByteString& end, Milliseconds limit) {
    ByteString all;
    for (;;) {
        const ByteString piece = receive(limit);
        if (piece.isEmpty()) return all;
        all += piece;
        const qsizetype found = all.indexOf(end);
        if (found < 0) continue;
        surplus_ = all.mid(found + end.size());
        return all.left(found + end.size());
    }
}

bool LoopbackConnection::pause(Milliseconds time) {
    if (fd_ < 0) return false;
    pollfd fds[] = {{fd_, POLLRDHUP, 0}, {stopFd_.fd(), POLLIN, 0}};
    return poll(fds, 2, static_cast<int>(time.count())) == 0;
}

bool LoopbackConnection::waitForEither(LoopbackConnection& one, LoopbackConnection& other,
                                       Milliseconds limit) {
    if (!one.surplus_.isEmpty() || !other.surplus_.isEmpty()) return true;
    pollfd fds[] = {{one.fd_, POLLIN, 0}, {other.fd_, POLLIN, 0}, {one.stopFd_.fd(), POLLIN, 0}};
    return poll(fds, 3, static_cast<int>(limit.count())) > 0 && !fds[2].revents;
}

LoopbackServer::LoopbackServer(Handler handler, const Options& options)
    : handler_(std::move(handler)),
      options_(options),
      thread_(u"loopback"_s, [this](Thread& thread) { listen(thread); }) {
    fd_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const int on = 1;
    setsockopt(fd_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(options.port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK - 1 + static_cast<std::uint32_t>(options.host));
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(fd_, generic, size) != 0 || ::listen(fd_, 256) != 0) {
        std::perror("A loopback server cannot listen");
        std::abort();
    }
    getsockname(fd_, generic, &size);
    port_ = ntohs(address.sin_port);
    thread_.start();
}

LoopbackServer::~LoopbackServer() {
    thread_.stopAndWait();
    for (const auto& connection : connections_) connection->requestStop();
    connections_.clear();
    close(fd_);
}

void LoopbackServer::listen(Thread& thread) {
    const StopFd stop(thread.stopToken());
    for (;;) {
        pollfd fds[] = {{fd_, POLLIN, 0}, {stop.fd(), POLLIN, 0}};
        poll(fds, 2, -1);
        if (fds[1].revents) return;
        connections_.remove_if([](const auto& connection) { return !connection->isRunning(); });
        const int accepted = accept4(fd_, nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK);
        if (accepted < 0) continue;
        const int on = 1;
        setsockopt(accepted, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        ++accepted_;
        connections_.push_back(
            std::make_unique<Thread>(u"loopback peer"_s, [this, accepted](Thread& t) {
                LoopbackConnection connection(accepted, t.stopToken());
                if (options_.certificate.isEmpty() ||
                    connection.startTls(options_.certificate, options_.key))
                    handler_(connection);
            }));
        connections_.back()->start();
    }
}

}  // namespace vardex

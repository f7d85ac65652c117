#pragma once

#include <functional>

#include "net/relay/relay_forwarding.h"
#include "net/tcp_stream.h"

namespace vardex {

/// Carries the browsers of one forwarded connection to the web server and back, on the thread that
/// calls it.
class RelayVisitor {
public:
    /// `announce`: the relay has said here that one more browser is waiting.
    RelayVisitor(const ByteString& login, int localPort, std::function<void()> announce,
                 StopToken stop);

    /// False while the web server takes nobody.
    bool connectWebServer();
    /// Until the relay closes, or nothing has moved for `idle`. `first` came with the acceptance.
    void serve(TcpStream relay, const ByteString& first, Milliseconds idle);

private:
    bool moveSomething();
    bool wantsRelay() const;
    void wait(Milliseconds limit) const;

    RelayForwarding forwarding_;
    const int localPort_;
    const std::function<void()> announce_;
    const StopToken stop_;
    const StopFd stopFd_;
    TcpStream relay_, webServer_;
    int visit_ = 0;  ///< whose connection webServer_ is
};

}  // namespace vardex

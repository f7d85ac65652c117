#pragma once

#include <list>

#include "net/http_request.h"
#include "net/relay/relayed_browsers.h"
#include "webserver/http_connection.h"
#include "webserver/http_response.h"
#include "webserver/served_folder.h"

namespace vardex {

/// Who answers the requests. Called on the connections' threads, many at a time.
struct HttpHandler {
    virtual ~HttpHandler() = default;
    /// An empty reply means that the path may be a file of the served folder.
    virtual HttpResponse handleRequest(const HttpRequest& request, HttpConnection& connection) = 0;
    virtual void logRequest(const HttpRequest& /*request*/, int /*status*/) {}
};

/// A small HTTP server: one thread that listens and one for each connection, all of them asleep
/// unless there is something to do. With too many connections a new one takes the place of one that
/// gives way.
class HttpServer {
public:
    explicit HttpServer(HttpHandler& handler);
    ~HttpServer();

    /// Listens on the port, or on the next free one above it; 0: any. False when none can be had.
    bool start(int port, const ServedFolder& files);
    /// Tries again what the system has refused; browsers wait until then.
    void startAgain();
    /// Ends all connections, whatever they are doing. One that hangs on a disk is left to itself
    /// after a second.
    void stop();
    /// After a stop: false when one still hangs after the limit. The destructor waits for it.
    bool waitEnd(Milliseconds limit);
    /// 0 while the server does not run.
    int boundPort() const { return boundPort_; }
    /// The port that was asked for is none that this user may have.
    bool isPortDenied() const { return isPortDenied_; }

    /// For the relay's tunnel.
    RelayedBrowsers& relayedBrowsers() { return relayed_; }
    /// Where the browser is, whichever way it has come.
    String addressOf(const HttpConnection& connection) const;

private:
    struct Client;

    void acceptLoop(Thread& thread);
    bool acceptNext();
    void admit(TcpStream accepted);
    void serve(HttpConnection& connection, const ServedFolder& files) const;
    bool answer(const HttpRequest& request, HttpConnection& connection,
                const ServedFolder& files) const;

    HttpHandler& handler_;
    mutable RelayedBrowsers relayed_;
    ServedFolder files_;
    std::atomic<int> boundPort_{0};
    bool isPortDenied_ = false;
    int listener_ = -1;
    int clientEnded_ = -1;  ///< an eventfd
    /// Touched by the accepting thread only, while it runs.
    std::list<std::unique_ptr<Client>> clients_;
    Thread thread_;
};

}  // namespace vardex

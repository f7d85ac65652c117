#pragma once

#include "capture/source_registry.h"
#include "webserver/web_server.h"

namespace vardex {

/// A web server on a free port, with cameras that draw their pictures themselves.
class WebSite {
public:
    struct Options {
        int cameras = 2;
        int picturesPerSecond = 20;
        String login{}, password{};
        Credentials registration{};
        int port = 0;
        bool isSilent = false;  ///< from the beginning
    };
    WebSite() : WebSite(Options()) {}
    explicit WebSite(const Options& options);
    ~WebSite();

    WebServer& server() { return server_; }
    int port() const { return server_.boundPort(); }
    String url(const String& path = {}) const;

    /// The settings as the program would hold them; call apply() after a change.
    WebServerSettings section;
    ModelSettings model;
    Credentials registration;
    void apply() { server_.applySettings(section, model, registration); }
    /// The first one.
    void switchCamera(bool on);

    /// How often the server asked the program to switch motion detection, and to what.
    std::vector<bool> switched;
    StringList told;
    /// The cameras send nothing any more.
    std::atomic<bool> isSilent{false};

private:
    class Cameras;
    std::unique_ptr<Cameras> cameras_;
    WebServer server_;
};

/// A browser without manners: sends exactly the bytes it is given.
class RawClient {
public:
    explicit RawClient(int port);
    bool isConnected() const { return stream_.isOpen(); }
    bool send(const ByteString& bytes);
    /// What comes until the server closes the connection, `end` has come or the time is over.
    ByteString receive(const ByteString& end = {}, Milliseconds limit = std::chrono::seconds(10));
    /// Whether the server has closed the connection within the limit.
    bool isClosed(Milliseconds limit = std::chrono::seconds(10));

private:
    TcpStream stream_;
};

/// The whole reply to a GET of the target on a connection of its own.
ByteString get(int port, const ByteString& target, const ByteString& headers = {});
ByteString basicLogin(const ByteString& user, const ByteString& password);

}  // namespace vardex

#pragma once

#include <QUuid>
#include <functional>
#include <mutex>

#include "settings/source_settings.h"
#include "settings/web_settings.h"
#include "webserver/browser_streams.h"
#include "webserver/http_server.h"
#include "webserver/live_stream.h"
#include "webserver/login_guard.h"
#include "webserver/web_page_builder.h"
#include "webserver/web_pictures.h"
#include "webserver/web_query.h"

namespace vardex {

class SourceRegistry;

/// The built-in web server: the cameras and the archive in a browser. It works on copies of the
/// settings, so the program may change its own at any time.
class WebServer : private HttpHandler {
public:
    /// What the server asks of the program; called on the GUI thread.
    struct Program {
        /// A browser switched motion detection on or off: DetectionSwitch::set() on the program's
        /// own model, then apply and save it.
        std::function<void(bool on)> switchDetection;
        /// Something that the user should know.
        std::function<void(const String& text)> tell;
    };
    /// The sources must outlive the server.
    WebServer(const SourceRegistry& sources, Program program);
    ~WebServer() override;

    /// Starts, stops or restarts the server when that is what changed; anything else counts from
    /// the next request on. `registration` is the account with a service that makes the server
    /// reachable from outside; empty without one. For `windowCommand` see WebPageBuilder::Facts.
    void applySettings(const WebServerSettings& section, const ModelSettings& model,
                       const Credentials& registration, const String& windowCommand = {});
    /// Tries again what the system has refused.
    void startAgain() { server_.startAgain(); }
    /// Ends all connections, but for those that hang on a disk.
    void stop();
    /// After a stop: false when one still hangs after the limit.
    bool waitEnd(Milliseconds limit) { return server_.waitEnd(limit); }
    /// 0 while the server does not run.
    int boundPort() const { return server_.boundPort(); }
    /// For the relay's tunnel.
    RelayedBrowsers& relayedBrowsers() { return server_.relayedBrowsers(); }

private:
    /// What the requests read. Never changed, only replaced.
    struct Settings {
        WebServerSettings section;
        ModelSettings model;
        Credentials registration;
        String windowCommand;

        ServedFolder files() const;
        Credentials login() const { return {section.login(), section.password()}; }
        bool hasSameLogins(const Settings& other) const;
        bool isLoginRight(const HttpRequest& request) const;
    };
    using SettingsPtr = std::shared_ptr<const Settings>;
    void start(int port);
    SettingsPtr settings() const;
    void setSettings(Settings settings);

    // In web_server_replies.cpp, on the connections' threads.
    HttpResponse handleRequest(const HttpRequest& request, HttpConnection& connection) override;
    bool isLetIn(const HttpRequest& request, HttpConnection& connection);
    HttpResponse switchDetection(const HttpRequest& request, const HttpConnection& connection,
                                 const SettingsPtr& now);
    HttpResponse sendSourceStream(const HttpRequest& request, HttpConnection& connection,
                                  std::uint32_t webId, const SettingsPtr& allowedBy);
    void sendFileStream(const HttpRequest& request, HttpConnection& connection);
    ByteString picture(std::uint32_t sourceId, const WebPictureLook& look,
                       SharedPictures::Form form);
    /// Why a source shows no new pictures, and since when; empty while it does.
    String silenceOf(std::uint32_t sourceId) const;
    WebPageBuilder pages(const Settings& now) const;
    void logRequest(const HttpRequest& request, int status) override;

    /// What browsers want of motion detection and the program has yet to do.
    enum class Wish { None, On, Off };
    const std::shared_ptr<std::atomic<Wish>> wish_ =
        std::make_shared<std::atomic<Wish>>(Wish::None);

    /// Another one after each start. Links that switch something carry it, and the pages of others
    /// can't know it.
    const String switchWord_ = QUuid::createUuid().toString(QUuid::WithoutBraces);

    const SourceRegistry& sources_;
    const Program program_;
    SharedPictures pictures_;
    LiveStreams streams_;
    BrowserStreams browsers_;
    LoginGuard guard_;

    mutable std::mutex mutex_;
    SettingsPtr settings_;

    HttpServer server_;
};

}  // namespace vardex

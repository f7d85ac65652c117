#include "webserver/web_server.h"

#include "runtime/paths.h"
#include "texts/web_page_texts.h"
#include "webserver/web_login.h"

namespace vardex {

ServedFolder WebServer::Settings::files() const {
    const String folder = section.webFileFolder();
    return ServedFolder(folder.isEmpty() ? Paths::web() : folder);
}

bool WebServer::Settings::isLoginRight(const HttpRequest& request) const {
    return WebLogin::isRight(request, {section.login(), section.password()}, registration);
}

WebServer::WebServer(const SourceRegistry& sources, Program program)
    : sources_(sources),
      program_(std::move(program)),
      settings_(std::make_shared<Settings>()),
      server_(*this) {}

WebServer::~WebServer() { stop(); }

WebServer::SettingsPtr WebServer::settings() const {
    const std::lock_guard guard(mutex_);
    return settings_;
}

void WebServer::setSettings(Settings settings) {
    auto next = std::make_shared<const Settings>(std::move(settings));
    const std::lock_guard guard(mutex_);
    settings_.swap(next);
}

void WebServer::applySettings(const WebServerSettingsNode& section, const ModelSettingsNode& model,
                              const Credentials& registration) {
    const WebServerSettingsNode previous = settings()->section;
    setSettings({WebServerSettingsNode(section.frozenCopy()), ModelSettingsNode(model.frozenCopy()),
                 registration});
    if (section.isEnabled() == previous.isEnabled() &&
        section.webServerPort() == previous.webServerPort() &&
        section.webFileFolder() == previous.webFileFolder())
        return;
    server_.stop();
    if (section.isEnabled() && !server_.start(section.webServerPort(), settings()->files()))
        program_.tell(WebPageTexts::notStarted(String::number(section.webServerPort())));
}

void WebServer::stop() {
    server_.stop();
    setSettings({});  // so that the next settings start it again
}

}  // namespace vardex

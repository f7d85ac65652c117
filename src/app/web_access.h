#pragma once

#include <memory>

#include "app/settings_document.h"

namespace vardex {

/// The address under which a browser reaches a page of the web server: through the relay or the
/// registered name when they are on, else this computer's own with that port.
String externalUrl(SettingsDocument& settings, int port, const String& path);

/// The start page that another instance of the program serves now, with these settings.
String servedUrl(SettingsDocument& settings);

/// Where the start page is to be found within the house, whatever leads there from outside.
String homeUrl(int port);

/// Whether the web server answers its own program.
class WebServerCheck {
public:
    /// The last answer; asks again behind. False when no port is bound.
    bool answers(int boundPort);

private:
    struct State {
        bool isAsked = false, answered = false;
    };
    const std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace vardex

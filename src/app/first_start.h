#pragma once

#include "app/found_sources.h"
#include "app/settings_document.h"
#include "settings/web_settings.h"

namespace vardex {

/// What a first start adds to the document that ships with the program, so that there is something
/// to see at once.
namespace FirstStart {

/// The first camera: pictures of its motion go into the archive. Without one the screen, which is
/// shown but never stored. Without a screen the test camera, for those who asked for it. False when
/// there is none of them.
bool addSource(SettingsDocument& settings, const FoundSources& found);

/// Switches the web server on with a password that nobody can guess: the only way in where there is
/// no display.
void openWebServer(SettingsDocument& settings);

}  // namespace FirstStart

/// The note that tells the owner of a program without a window how to get in: a file that only they
/// can read. It goes when the password is changed.
namespace FirstLogin {
inline constexpr Name fileName{u"first-login.txt"};

/// Also tells where to look: on a terminal the login itself, else only the file. `windowCommand`
/// opens the window from another computer; empty when there is no need.
void announce(const WebServerSettings& section, const String& url, const String& windowCommand);
void removeWhenChanged(const WebServerSettings& section);

}  // namespace FirstLogin

}  // namespace vardex

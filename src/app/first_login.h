#pragma once

#include "runtime/name.h"
#include "settings/web_settings.h"

namespace vardex {

/// The web server's first login. A note tells it to the owner of a program without a window, who
/// has no other way in: a file that only they can read.
namespace FirstLogin {
inline constexpr Name fileName{u"first-login.txt"};

/// Sets a login whose password cannot be guessed.
void make(WebServerSettings& section);
/// Writes the note. Also prints the login on a terminal; elsewhere only where the file is.
/// `windowCommand` opens the window from another computer; empty if it is not needed.
void announce(const WebServerSettings& section, const String& url, const String& windowCommand);
/// Deletes the note once the password has been changed.
void removeWhenChanged(const WebServerSettings& section);

}  // namespace FirstLogin

}  // namespace vardex

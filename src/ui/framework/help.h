#pragma once

#include <functional>

#include "runtime/text.h"

namespace vardex {
inline namespace framework {

class Window;

/// Opens help pages and new mails with the desktop's own programs.
namespace Help {

/// The page of that topic in the current language; false when there is none or nothing opens it.
bool showTopic(const String& topic, const String& anchor = {});
/// As showTopic, and tells the user when it fails.
void showTopicOrTell(Window* owner, const String& topic);
/// A new mail in the user's mail program.
bool composeMail(const String& address, const String& subject, const String& body);

/// Letters and digits as they are, everything else as "%XX".
String encodeLinkText(const String& text);

/// What opens files and addresses. Tests and the program's start may put another in its place.
void openWith(std::function<bool(const String& target)> opener);

}  // namespace Help

}  // namespace framework
}  // namespace vardex

#pragma once

class QWidget;

namespace vardex {

/// The keys that show that the user wants a window which came by itself: any one after a second
/// without keys, or only the Tab key.
enum class FirstKey { AfterPause, Tab };

/// For a window that comes by itself, perhaps while the user is typing in a different one: it
/// ignores keys until such a key, until a click, or until the user comes back to it from another
/// program.
void ignoreKeysAtFirst(QWidget& window, FirstKey first = FirstKey::AfterPause);
/// The user has shown otherwise that the window's keys are meant for it.
void heedKeys(QWidget& window);

}  // namespace vardex

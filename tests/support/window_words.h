#pragma once

#include <QWidget>

#include "runtime/text.h"

/// What people read in a window, or hear when they cannot see it.
namespace vardex {

/// Without a keyboard mark ("&") and a colon at the end.
String plainCaption(String caption);

/// Whether a text in a window is the one that a test names, with or without such signs.
bool isCalled(const String& text, const String& name);

/// What a screen reader calls the widget: its own text, its name, or the label that belongs to it.
String spokenName(const QWidget& widget);

/// The same for the parts of a widget that draws several things itself: cells, columns.
StringList spokenParts(const QWidget& widget);

/// The window and what can be seen or scrolled to in it, but not other windows that it owns.
template <class Widget = QWidget>
QList<Widget*> widgetsIn(const QWidget& window) {
    QList<Widget*> found;
    if (auto* itself = dynamic_cast<const Widget*>(&window)) {
        found.append(const_cast<Widget*>(itself));
    }
    for (auto* widget : window.findChildren<Widget*>()) {
        if (widget->window() == window.window() && widget->isVisibleTo(&window)) {
            found.append(widget);
        }
    }
    return found;
}

/// What a field holds, as text; nothing when the widget is no field, or a part of one.
std::optional<String> valueOf(const QWidget& field);

/// All that can be read in the window now, from the top to the bottom.
StringList textsIn(const QWidget& window);

/// A text of the program in a window: what it is ("title of QDialog"), and how it reads now.
struct WindowWord {
    String what;
    String text;
};
/// All of them, hidden ones and tool tips, too, but not what the user has typed.
QList<WindowWord> wordsIn(const QWidget& window);

}  // namespace vardex

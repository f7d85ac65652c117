#pragma once

#include <gtest/gtest.h>

#include <QWidget>
#include <functional>

#include "support/window_words.h"
#include "texts/text.h"

/// A person in front of the screen: tests of windows click what people read, with real events where
/// a person would click.
///
///     whenModal(PasswordTexts::title, [](QWidget& window) {
///         typeInto(window, PasswordTexts::password, "secret");
///         click(window, CommonTexts::ok);
///     });
///     askForPassword();  // waits until the window is closed
///
/// A part of a window does in place of a whole one. What is not there, greyed out or covered fails
/// the test, which says what is there.
namespace vardex {

/// As soon as a modal window with this title (as in setTitle(): without the program's name; empty:
/// any window) is open: does something in it. Call it before the window is shown; several calls are
/// several windows. A window that does not come fails the test; whatever stands there instead is
/// ended, and so is a window in which `act` has failed, so that nothing waits for ever.
void whenModal(const String& title, std::function<void(QWidget& window)> act);

/// A button, a box, a tab, the title of a column, a row of a list, an item of a menu.
void click(QWidget& window, const String& caption);
/// Selects what the field holds and types over it. A date as it is shown, with all its digits.
void typeInto(QWidget& window, const String& label, const String& text);
/// In a combo box or a list.
void choose(QWidget& window, const String& label, const String& item);

/// The fields with this label, the ones in it, too.
QWidgetList fieldsOf(QWidget& window, const String& label);
/// To look at a field, or for what typing and clicking cannot do. The test program ends when there
/// is none.
template <class Widget = QWidget>
Widget& fieldOf(QWidget& window, const String& label) {
    for (QWidget* field : fieldsOf(window, label)) {
        if (auto* found = dynamic_cast<Widget*>(field)) return *found;
    }
    ADD_FAILURE() << "No " << Widget::staticMetaObject.className() << " \"" << label.toStdString()
                  << "\" among:\n"
                  << textsIn(window).join(u'\n').toStdString();
    std::abort();
}

}  // namespace vardex

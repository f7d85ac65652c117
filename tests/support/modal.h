#pragma once

#include <QWidget>
#include <functional>

#include "support/person.h"

/// The same as person.h by numbers of controls, for windows that still have them.
namespace vardex {

/// As soon as a modal window with this id is open: does something in it. Call it before the window
/// is shown; several calls are several windows. A window that does not come fails the test.
void whenModal(int id, std::function<void(QWidget& window)> act);

/// The control with this id; the test ends when there is none.
QWidget& controlOf(QWidget& window, int id);
/// With the mouse, where a person would.
void click(QWidget& window, int id);
/// Selects what is there and types over it.
void typeInto(QWidget& window, int id, const QString& text);

}  // namespace vardex

#pragma once

#include <QWidget>

#include "runtime/text.h"

/// What a person would complain about in a window that is open, one line for each fault. Content
/// that can be scrolled to counts as if it were in sight.
namespace vardex {

/// All but those of cells. Goes through the window with the Tab key.
StringList faultsIn(QWidget& window);

/// Texts that do not fit their places.
StringList cutTextsIn(const QWidget& window);
/// Texts in tables that do not fit their columns. Only who knows that one comes from outside, a
/// file's name for example, can say that this is no fault.
StringList cutCellsIn(const QWidget& window);
/// Controls that cover each other, or that reach out of what is around them.
StringList misplacedIn(const QWidget& window);
/// The Tab key jumps back: up, or to the left in one row. It may begin a new column.
StringList tabJumpsIn(const QWidget& window);
/// What takes input, but only from the mouse: the Tab key, pressed again and again, never comes
/// there.
StringList mouseOnlyIn(QWidget& window);
/// What can be pressed, filled in or read, but has no name for a screen reader. Mere decoration is
/// what lets the mouse through.
StringList namelessIn(const QWidget& window);

}  // namespace vardex

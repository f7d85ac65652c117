#pragma once

class QWidget;

namespace vardex {

/// For a window that comes by itself, perhaps while the user is typing in a different one: it
/// ignores keys until a second has passed without any, or until a click.
void ignoreKeysAtFirst(QWidget& window);

}  // namespace vardex

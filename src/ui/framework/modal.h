#pragma once

#include <QDialog>

namespace vardex {
inline namespace framework {

/// Runs a dialog until it has ended, and remembers that it is open.
int runModal(QDialog& dialog);
/// Ends all of them, the innermost first, each with that code.
void endModals(int code);

}  // namespace framework
}  // namespace vardex

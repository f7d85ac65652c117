#pragma once

#include <QPointer>
#include <QWidget>
#include <unordered_map>

#include "ui/framework/dialog.h"

/// How the framework makes widgets from a template, and what they tell the dialog. Dialogs use
/// controls.h.
namespace vardex {
inline namespace framework {

/// The controls of the dialog's template, by id, in their places.
std::unordered_map<int, QPointer<QWidget>> makeControls(Dialog& dialog, QWidget& window);

void setControlText(QWidget* control, const String& text);
String controlText(const QWidget* control);

}  // namespace framework
}  // namespace vardex

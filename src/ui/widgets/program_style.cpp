#include "ui/widgets/program_style.h"

#include <QDialog>
#include <QEvent>

#include "ui/widgets/form.h"
#include "ui/widgets/windows.h"

namespace vardex {

void ProgramStyle::polish(QWidget* widget) {
    Style::polish(widget);
    if (auto* dialog = qobject_cast<QDialog*>(widget)) scrollIfTooWide(*dialog);
}

bool ProgramStyle::eventFilter(QObject* object, QEvent* event) {
    auto* dialog = qobject_cast<QDialog*>(object);
    if (dialog && event->type() == QEvent::Show && !dialog->testAttribute(Qt::WA_Moved))
        placeOverOwner(*dialog);
    return Style::eventFilter(object, event);
}

}  // namespace vardex

#include "ui/destinationdialogs/field_checks.h"

#include "ui/widgets/message_box.h"

namespace vardex {

bool checkFields(QWidget* window, const std::vector<FieldFault>& faults) {
    for (const FieldFault& fault : faults) {
        if (!fault.isWrong) continue;
        showMessage(window, fault.text, QMessageBox::Warning);
        fault.field->setFocus();
        return false;
    }
    return true;
}

}  // namespace vardex

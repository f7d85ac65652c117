#pragma once

#include <QWidget>
#include <vector>

#include "texts/text.h"

namespace vardex {

/// A field, and why it cannot stay as it is.
struct FieldFault {
    bool isWrong;
    QWidget* field;
    const Text& text;
};
/// Tells the first fault and goes to its field. True: there is none.
bool checkFields(QWidget* window, const std::vector<FieldFault>& faults);

}  // namespace vardex

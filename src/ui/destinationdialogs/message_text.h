#pragma once

#include <QPlainTextEdit>

#include "ui/widgets/fields.h"

namespace vardex {

/// A field for a text of several lines, which is stored without blanks and empty lines around it.
QPlainTextEdit* addMessageText(Fields& fields, const Key& key, int lines);

}  // namespace vardex

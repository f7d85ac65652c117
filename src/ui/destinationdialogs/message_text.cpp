#include "ui/destinationdialogs/message_text.h"

#include "ui/widgets/form.h"

namespace vardex {

QPlainTextEdit* addMessageText(Fields& fields, const Key& key, int lines) {
    QPlainTextEdit* box = textBox(lines);
    fields.add(
        key, [box] { return trimmed(box->toPlainText()); },
        [box](const String& text) { box->setPlainText(text); });
    return box;
}

}  // namespace vardex

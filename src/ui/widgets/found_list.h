#pragma once

#include <QComboBox>

#include "runtime/text.h"

namespace vardex {

/// A list of what is found outside the program: devices, formats, cameras. Until its items have
/// come it says that they are being searched for. What was chosen stays chosen, and in the list,
/// also when it is not found now.
class FoundList : public QComboBox {
public:
    FoundList();

    using Items = QList<std::pair<String, String>>;
    /// What people read, and what the settings store for it. Tells nobody.
    void setItems(const Items& items);
    /// As the settings hold it; `label` is read while the list lacks it. Tells nobody.
    void choose(const String& data, const String& label);
    /// Empty: nothing.
    String chosen() const { return currentData().toString(); }
    bool isComplete() const { return isComplete_; }

private:
    void explain();

    bool isComplete_ = false;
};

}  // namespace vardex

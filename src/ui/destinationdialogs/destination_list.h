#pragma once

#include <QDialog>

#include "settings/processor_settings.h"
#include "settings/source_settings.h"

class QCheckBox;
class QPushButton;
class QTreeWidget;

namespace vardex {

class AppContext;

/// The destinations of a processor: adds, edits, switches and deletes them in a copy, which
/// processor() gives after OK.
class DestinationList : public QDialog {
public:
    DestinationList(AppContext& context, const ProcessorSettings& processor,
                    const SourceSettings& source, QWidget* owner);

    const ProcessorSettings& processor() const { return processor_; }

private:
    /// Fills the list anew; the destination with that id is selected, else the first one.
    void load(std::uint32_t selected);
    /// The selected one; an empty handle without any.
    ActionSettings current() const;
    void showCurrent();
    void add();
    void edit();
    void remove();
    void switchCurrent(bool on);

    AppContext& context_;
    ProcessorSettings processor_;
    const SourceSettings source_;

    QTreeWidget* list_;
    QCheckBox* on_;
    QPushButton *edit_, *remove_;
};

}  // namespace vardex

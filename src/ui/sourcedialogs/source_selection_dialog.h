#pragma once

#include <QDialog>
#include <QLabel>

#include "ui/livepicture/live_preview.h"

namespace vardex {

/// Lets the user pick one of several sources by its live picture.
class SourceSelectionDialog : public QDialog {
public:
    SourceSelectionDialog(AppContext& context, std::vector<SourceSettings> candidates,
                          QWidget* owner);

    /// The chosen one.
    const SourceSettings& source() const { return candidates_[chosen_]; }

private:
    void choose(int index);

    const std::vector<SourceSettings> candidates_;
    std::size_t chosen_ = 0;
    QLabel* details_ = new QLabel;
    LivePreview* preview_;
};

}  // namespace vardex

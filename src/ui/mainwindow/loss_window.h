#pragma once

#include <QDialog>

#include "archive/losses.h"

class QLabel;

namespace vardex {

/// Shows what was lost until somebody presses OK. A log-out, Escape or the close box is not
/// "somebody has read it": then it opens again.
class LossWindow : public QDialog {
public:
    explicit LossWindow(LossList& losses);
    /// Shows what was lost in the meantime, too. Closes when nothing was lost after all.
    void refresh();

private:
    LossList& losses_;
    QLabel* const text_;
};

}  // namespace vardex

#pragma once

#include "ui/widgets/style.h"

namespace vardex {

/// The style of all the program's windows. It also makes each dialog fit its screen, and places it
/// over its owner.
class ProgramStyle : public Style {
public:
    using Style::polish;
    void polish(QWidget* widget) override;

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
};

}  // namespace vardex

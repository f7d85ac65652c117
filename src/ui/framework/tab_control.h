#pragma once

#include "ui/framework/controls.h"

namespace vardex {
inline namespace framework {

/// Pages behind tabs, one shown at a time. Before the user may leave a page the dialog is asked
/// (Notify with mayLeavePage); afterwards it hears Selected. Pages belong to the dialog.
class SettingsTabControl : public Control {
public:
    using Control::Control;

    /// Creates the page's window. The first page is shown at once.
    bool addPage(const String& caption, Dialog& page);
    void setTabText(int index, const String& text);
    int tabCount() const;

    /// -1 without a window.
    int currentSelection() const;
    Dialog* currentPage() const;
    /// Asks first, like a click, but tells nobody.
    void select(int index);
    bool canLeavePage() const;

    /// F1: false when no page is shown.
    bool helpCurrentPage();
};

}  // namespace framework
}  // namespace vardex

#pragma once

#include <QListWidget>
#include <QPushButton>
#include <functional>

#include "texts/text.h"

namespace vardex {

/// The archive's folders of days, or those of a day's minutes, newest first, with the buttons that
/// save and delete the selected ones.
class FolderList : public QWidget {
public:
    struct Texts {
        Text title;
        Text save, remove;  ///< for a screen reader: what the buttons save and delete
    };
    /// At least as wide as the text `widest`.
    FolderList(const Texts& texts, const String& widest);

    /// Shows these folders, oldest first, and selects one; none if its name is empty. Several that
    /// the user has selected stay selected if it is the newest of them. Does not call onSelect.
    void fill(const StringList& folders, const String& selected);

    /// Of several selected folders, only the newest stays selected.
    void selectOne();
    void scrollToSelected();

    /// The selected folders, newest first.
    StringList selected() const;

    std::function<void()> onSelect;  ///< the user has selected other folders
    std::function<void()> onPress;   ///< the user has pressed a row, perhaps a selected one
    std::function<void()> onSave, onDelete;

private:
    void updateButtons();

    StringList folders_;
    QListWidget* const list_;
    QPushButton *const save_, *const remove_;
};

}  // namespace vardex

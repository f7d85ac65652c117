#include "ui/archiveviewer/folder_list.h"

#include <QSignalBlocker>
#include <QStyledItemDelegate>
#include <algorithm>

#include "texts/amounts.h"
#include "texts/archive_viewer.h"
#include "ui/widgets/form.h"
#include "ui/widgets/translated.h"

namespace vardex {

namespace {

/// The rows contain the names of the folders; the user sees and hears a date in the usual form.
struct FolderRows : QStyledItemDelegate {
    using QStyledItemDelegate::QStyledItemDelegate;
    static String shown(const String& folder) {
        const DateTime date = DateTime::parse(folder);
        return date.isSet() ? weekdayText(date) : folder;
    }
    String displayText(const QVariant& folder, const QLocale&) const override {
        return shown(folder.toString());
    }
};

void nameRows(QListWidget* list) {
    for (int row = 0; row < list->count(); ++row)
        list->item(row)->setData(Qt::AccessibleTextRole,
                                 FolderRows::shown(list->item(row)->text()));
}

}  // namespace

FolderList::FolderList(const Texts& texts, const String& widest)
    : list_(new QListWidget),
      save_(button(ArchiveTexts::save, [this] { onSave(); })),
      remove_(button(ArchiveTexts::remove, [this] { onDelete(); })) {
    list_->setItemDelegate(new FolderRows(list_));
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list_->setUniformItemSizes(true);
    list_->setMinimumWidth(list_->fontMetrics().horizontalAdvance(widest));
    list_->setMinimumHeight(4 * list_->fontMetrics().height());
    list_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Expanding);
    connect(list_, &QListWidget::itemSelectionChanged, this, [this] {
        // A click below the last row chooses nothing else.
        if (QListWidgetItem* last = list_->currentItem();
            last && list_->selectedItems().isEmpty()) {
            const QSignalBlocker quiet(list_);
            last->setSelected(true);
        }
        updateButtons();
        onSelect();
    });
    connect(list_, &QListWidget::itemPressed, this, [this] { onPress(); });
    keepTranslated(list_, [list = list_, title = texts.title] {
        list->setAccessibleName(title);
        nameRows(list);
        list->viewport()->update();
    });
    setSpokenName(save_, texts.save);
    setSpokenName(remove_, texts.remove);

    auto* title = label(texts.title);
    title->setBuddy(list_);
    auto* layout = vbox({title, {list_, 1}, save_, remove_});
    layout->setContentsMargins({});
    setLayout(layout);
    updateButtons();
}

void FolderList::fill(const StringList& folders, const String& selected) {
    const QSignalBlocker quiet(list_);
    if (folders != folders_) {
        // New ones at the end leave the others alone, even while the user selects several.
        if (folders.mid(0, folders_.size()) != folders_) {
            list_->clear();
            folders_.clear();
        }
        for (const String& folder : folders.mid(folders_.size())) list_->insertItem(0, folder);
        folders_ = folders;
        nameRows(list_);
    }
    list_->setEnabled(!folders.isEmpty());
    if (this->selected().value(0) != selected) {
        list_->clearSelection();
        for (QListWidgetItem* item : list_->findItems(selected, Qt::MatchExactly)) {
            list_->setCurrentItem(item);
            item->setSelected(true);
        }
    }
    updateButtons();
}

void FolderList::selectOne() {
    const QSignalBlocker quiet(list_);
    const String newest = selected().value(0);
    for (QListWidgetItem* item : list_->selectedItems()) item->setSelected(item->text() == newest);
}

void FolderList::scrollToSelected() {
    for (const QListWidgetItem* item : list_->selectedItems()) list_->scrollToItem(item);
}

StringList FolderList::selected() const {
    StringList folders;
    for (const QListWidgetItem* item : list_->selectedItems()) folders += item->text();
    folders.sort();
    std::reverse(folders.begin(), folders.end());
    return folders;
}

void FolderList::updateButtons() {
    for (QWidget* button : {save_, remove_}) button->setEnabled(!selected().isEmpty());
}

}  // namespace vardex

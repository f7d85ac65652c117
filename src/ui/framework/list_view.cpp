#include "ui/framework/list_view.h"

#include <QHeaderView>
#include <QTreeWidget>
#include <algorithm>

#include "ui/framework/dialog_units.h"

namespace vardex {
inline namespace framework {

// --- columns -------------------------------------------------------------------------------------

void ListView::insertColumn(int index, int width, const String& title, Align align) {
    auto* list = as<QTreeWidget>();
    if (!list || index < 0) return;
    if (index >= list->columnCount()) list->setColumnCount(index + 1);
    const auto side = align == Align::Left ? Qt::AlignLeft : Qt::AlignRight;
    list->headerItem()->setText(index, title);
    list->headerItem()->setTextAlignment(index, side | Qt::AlignVCenter);
    list->setColumnWidth(index, DialogUnits(list->font()).scaled(width));
}

void ListView::setColumnTitles(const StringList& titles) {
    if (auto* list = as<QTreeWidget>()) list->setHeaderLabels(titles);
}

int ListView::columnCount() const {
    const auto* list = as<QTreeWidget>();
    return list ? list->columnCount() : 0;
}

// --- rows ----------------------------------------------------------------------------------------

int ListView::itemCount() const {
    const auto* list = as<QTreeWidget>();
    return list ? list->topLevelItemCount() : 0;
}

void ListView::insertEmptyRows(int count) {
    auto* list = as<QTreeWidget>();
    if (!list) return;
    QList<QTreeWidgetItem*> rows;
    while (count-- > 0) rows.append(new QTreeWidgetItem);
    list->insertTopLevelItems(0, rows);
}

void ListView::setCellText(int column, int row, const String& text) {
    auto* list = as<QTreeWidget>();
    if (!list || row < 0 || column < 0 || column >= list->columnCount()) return;
    while (list->topLevelItemCount() <= row) list->addTopLevelItem(new QTreeWidgetItem);
    QTreeWidgetItem* item = list->topLevelItem(row);
    item->setText(column, text);
    item->setTextAlignment(column, Qt::Alignment(list->headerItem()->textAlignment(column)));
}

String ListView::itemText(int column, int row) const {
    const auto* list = as<QTreeWidget>();
    const auto* item = list ? list->topLevelItem(row) : nullptr;
    return item ? item->text(column) : String();
}

void ListView::deleteRow(int row) {
    if (auto* list = as<QTreeWidget>()) delete list->takeTopLevelItem(row);
}

void ListView::deleteAllItems() {
    if (auto* list = as<QTreeWidget>()) list->clear();
}

// --- selection -----------------------------------------------------------------------------------

int ListView::selectedIndex() const {
    const std::vector<int> rows = selectedItems();
    return rows.size() == 1 ? rows.front() : -1;
}

std::vector<int> ListView::selectedItems() const {
    std::vector<int> rows;
    const auto* list = as<QTreeWidget>();
    for (int row = 0; row < itemCount(); ++row) {
        if (list->topLevelItem(row)->isSelected()) rows.push_back(row);
    }
    return rows;
}

void ListView::selectItem(int row) {
    auto* list = as<QTreeWidget>();
    if (!list) return;
    QTreeWidgetItem* item = list->topLevelItem(row);
    if (item)
        return list->setCurrentItem(
            item, 0, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    list->clearSelection();
}

void ListView::selectAll() {
    if (auto* list = as<QTreeWidget>()) list->selectAll();
}

void ListView::selectRowByText(int column, const String& text) {
    for (int row = 0; row < itemCount(); ++row) {
        if (itemText(column, row) == text) return selectItem(row);
    }
}

void ListView::scrollToLast() {
    if (auto* list = as<QTreeWidget>()) list->scrollToBottom();
}

void ListView::sortByColumn(int column, Order order) {
    auto* list = as<QTreeWidget>();
    if (!list) return;
    QList<QTreeWidgetItem*> rows = list->invisibleRootItem()->takeChildren();
    std::stable_sort(rows.begin(), rows.end(), [&](const auto* a, const auto* b) {
        if (order == Order::Descending) std::swap(a, b);
        return less(a->text(column).toLower(), b->text(column).toLower());
    });
    list->addTopLevelItems(rows);
}

}  // namespace framework
}  // namespace vardex

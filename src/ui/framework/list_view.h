#pragma once

#include "ui/framework/controls.h"

namespace vardex {
inline namespace framework {

/// A table with column titles. Cells are named column first, then row.
class ListView : public Control {
public:
    using Control::Control;

    enum class Align { Left, Right };
    /// Columns come in their order. The width is in pixels of the standard font and grows with it.
    void insertColumn(int index, int width, const String& title, Align align = Align::Left);
    void setColumnTitles(const StringList& titles);
    int columnCount() const;

    int itemCount() const;
    /// At the top.
    void insertEmptyRows(int count);
    /// Creates the row, and empty ones before it, when it is missing.
    void setCellText(int column, int row, const String& text);
    String itemText(int column, int row) const;
    void deleteRow(int row);
    void deleteAllItems();

    /// -1 when none or several are selected.
    int selectedIndex() const;
    std::vector<int> selectedItems() const;
    /// Only this one; -1 selects none.
    void selectItem(int row);
    void selectAll();
    /// The first row with this text in the column; nothing changes when there is none.
    void selectRowByText(int column, const String& text);
    void scrollToLast();

    enum class Order { Ascending, Descending };
    /// By lower-cased text; equal ones keep their order.
    void sortByColumn(int column, Order order = Order::Ascending);
};

}  // namespace framework
}  // namespace vardex

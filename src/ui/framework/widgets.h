#pragma once

#include <QComboBox>
#include <QLabel>
#include <QStyledItemDelegate>
#include <QTabWidget>
#include <functional>

/// Qt's widgets where they have to behave a little differently. Only the framework uses them.
namespace vardex {
inline namespace framework {

class Dialog;

/// Property of a combo box or list that keeps its items in order.
inline constexpr const char* kSorted = "vardexSorted";

/// The title of a dialog's content: bold, twice as high as the font, smaller when it would not fit.
class HeadingLabel : public QLabel {
public:
    using QLabel::QLabel;
    /// The font that the present text gets.
    QFont fittingFont() const;

protected:
    void paintEvent(QPaintEvent* event) override;
};

/// Rows of a list with a little air between them.
class RoomyRows : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        return QStyledItemDelegate::sizeHint(option, index) +
               QSize(0, option.fontMetrics.height() / 3);
    }
};

/// Says when its list opens, and makes the list as wide as its items.
class DropDownBox : public QComboBox {
public:
    DropDownBox(QWidget* parent, std::function<void()> opened)
        : QComboBox(parent), opened_(std::move(opened)) {}
    void showPopup() override;

private:
    std::function<void()> opened_;
};

/// Tabs that ask the dialog before the user may leave a page.
class PageTabs : public QTabWidget {
public:
    PageTabs(Dialog& dialog, int id, QWidget* parent);
    bool canLeavePage();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    Dialog& dialog_;
    int id_;
};

/// Turning the wheel over a control that has not the focus scrolls the page, not its value.
void ignoreStrayWheel(QWidget* widget);

}  // namespace framework
}  // namespace vardex

#include <gtest/gtest.h>

#include <QComboBox>
#include <QHeaderView>
#include <QTest>
#include <QTreeWidget>

#include "support/modal.h"
#include "ui/framework/list_view.h"
#include "ui/framework/tab_control.h"

namespace vardex {
namespace {

enum Id {
    Push = 10,
    Check,
    Radio1,
    Radio2,
    Line,
    Lines,
    Drop,
    Editable,
    List,
    Table,
    Slider,
    Date,
    Tabs
};

constexpr ControlTemplate controls[] = {
    {Push, ControlKind::Button, {5, 5, 60, 14}},
    {Check, ControlKind::CheckBox, {5, 25, 60, 10}},
    {Radio1, ControlKind::RadioButton, {5, 40, 60, 10}, {}, Style::Group},
    {Radio2, ControlKind::RadioButton, {5, 55, 60, 10}},
    {Line, ControlKind::Edit, {5, 70, 60, 13}},
    {Lines, ControlKind::Edit, {5, 90, 60, 30}, {}, Style::MultiLine},
    {Drop, ControlKind::ComboBox, {5, 125, 60, 80}},
    {Editable, ControlKind::ComboBox, {5, 145, 60, 80}, {}, Style::Editable},
    {List, ControlKind::ListBox, {80, 5, 60, 60}},
    {Table, ControlKind::ListView, {80, 70, 120, 60}},
    {Slider, ControlKind::Trackbar, {80, 135, 60, 12}},
    {Date, ControlKind::DatePicker, {80, 150, 60, 13}},
    {Tabs, ControlKind::Tabs, {210, 5, 100, 100}},
};
constexpr DialogTemplate layout{.id = 7, .width = 320, .height = 170, .controls = controls};
constexpr DialogTemplate pageLayout{.id = 8, .width = 90, .height = 80, .controls = {}};

/// Writes down every message that the dialog gets.
class Recorder : public Dialog {
public:
    Recorder() : Dialog(layout) {}
    std::vector<std::pair<Msg, int>> heard;
    int mayLeave = 0;

private:
    void initialise() override {
        ComboBox(*this, Drop).setItems({"a", "b"});
        ComboBox(*this, Editable).setItems({"a", "b"});
        ListBox(*this, List).fill({"a", "b"});
        ListView(*this, Table).insertColumn(0, 50, "t");
        ListView(*this, Table).insertEmptyRows(2);
        SettingsTabControl(*this, Tabs).addPage("1", first_);
        SettingsTabControl(*this, Tabs).addPage("2", second_);
    }
    void preHook(const Message& message) override { heard.emplace_back(message.msg, message.id); }
    int onMessage(const Message& message) override {
        return message.msg == Msg::Notify ? mayLeave : 0;
    }
    Dialog first_{pageLayout}, second_{pageLayout};
};

void clickRow(QWidget& window, int id, int row) {
    auto& view = dynamic_cast<QAbstractItemView&>(controlOf(window, id));
    const QRect place = view.visualRect(view.model()->index(row, 0));
    QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, place.center());
}

void clickTab(QWidget& window, int tab) {
    auto* bar = controlOf(window, Tabs).findChild<QTabBar*>();
    QTest::mouseClick(bar, Qt::LeftButton, {}, bar->tabRect(tab).center());
}

TEST(Events, ComeFromTheUserAndOnlySomeFromCode) {
    using Heard = std::vector<std::pair<Msg, int>>;
    using Act = std::function<void(Recorder&, QWidget&)>;
    const auto key = [](int id, auto key) {
        return [=](Recorder&, QWidget& w) { QTest::keyClick(&controlOf(w, id), key); };
    };
    const struct {
        const char* what;
        Act act;
        Heard heard;
    } cases[] = {
        {"a button", [](auto&, auto& w) { click(w, Push); }, {{Msg::Clicked, Push}}},
        {"a check box", [](auto&, auto& w) { click(w, Check); }, {{Msg::Clicked, Check}}},
        {"a check box, code", [](auto& d, auto&) { Control(d, Check).setChecked(true); }, {}},
        {"a radio button", [](auto&, auto& w) { click(w, Radio2); }, {{Msg::Clicked, Radio2}}},
        {"a radio button, code", [](auto& d, auto&) { Control(d, Radio1).setChecked(true); }, {}},
        {"an edit", key(Line, Qt::Key_X), {{Msg::TextChanged, Line}}},
        {"an edit, code",
         [](auto& d, auto&) { Control(d, Line).setText("y"); },
         {{Msg::TextChanged, Line}}},
        {"lines", key(Lines, Qt::Key_X), {{Msg::TextChanged, Lines}}},
        {"lines, code",
         [](auto& d, auto&) { Control(d, Lines).setText("y"); },
         {{Msg::TextChanged, Lines}}},
        {"a combo box", key(Drop, Qt::Key_Down), {{Msg::Selected, Drop}}},
        {"a combo box, code", [](auto& d, auto&) { ComboBox(d, Drop).select(1); }, {}},
        {"a combo box, refilled", [](auto& d, auto&) { ComboBox(d, Drop).setItems({"c"}); }, {}},
        {"a combo box's list",
         [](auto&, auto& w) {
             auto& combo = dynamic_cast<QComboBox&>(controlOf(w, Drop));
             combo.showPopup();
             combo.hidePopup();
         },
         {{Msg::Opened, Drop}}},
        {"a combo box's line", key(Editable, Qt::Key_X), {{Msg::TextChanged, Editable}}},
        {"a combo box's line, code", [](auto& d, auto&) { Control(d, Editable).setText("y"); }, {}},
        {"a list", [](auto&, auto& w) { clickRow(w, List, 1); }, {{Msg::Selected, List}}},
        {"a list, code", [](auto& d, auto&) { ListBox(d, List).selectIfValid(1); }, {}},
        {"a table",
         [](auto&, auto& w) { clickRow(w, Table, 1); },
         {{Msg::RowChanged, Table}, {Msg::Clicked, Table}}},
        {"a table, code",
         [](auto& d, auto&) { ListView(d, Table).selectItem(1); },
         {{Msg::RowChanged, Table}}},
        {"a column",
         [](auto&, auto& w) {
             auto* header = dynamic_cast<QTreeWidget&>(controlOf(w, Table)).header();
             QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, QPoint(10, 5));
         },
         {{Msg::ColumnClicked, Table}}},
        {"a trackbar", key(Slider, Qt::Key_Right), {{Msg::Scrolled, Slider}}},
        {"a trackbar, code", [](auto& d, auto&) { Trackbar(d, Slider).setPosition(9); }, {}},
        {"a trackbar, new range", [](auto& d, auto&) { Trackbar(d, Slider).setRange(20, 30); }, {}},
        {"a date", key(Date, Qt::Key_Up), {{Msg::DateChanged, Date}}},
        {"a date, code",
         [](auto& d, auto&) { DateTimePicker(d, Date).setValue(DateTime::parse("2031-02-03")); },
         {}},
        {"a tab",
         [](auto&, auto& w) { clickTab(w, 1); },
         {{Msg::Notify, Tabs}, {Msg::Selected, Tabs}}},
        {"the same tab", [](auto&, auto& w) { clickTab(w, 0); }, {}},
        {"a tab that may not be left",
         [](auto& d, auto& w) {
             d.mayLeave = 1;
             clickTab(w, 1);
         },
         {{Msg::Notify, Tabs}}},
        {"a tab, code",
         [](auto& d, auto&) { SettingsTabControl(d, Tabs).select(1); },
         {{Msg::Notify, Tabs}}},
        {"Escape", key(Push, Qt::Key_Escape), {{Msg::Clicked, 2}}},
    };
    for (const auto& [what, act, heard] : cases) {
        Recorder dialog;
        dialog.createModeless();
        dialog.heard.clear();
        act(dialog, *dialog.widget());
        EXPECT_EQ(dialog.heard, heard) << what;
        EXPECT_TRUE(dialog.isVisible()) << what;
    }
}

TEST(Controls, DoNothingWithoutAWindow) {
    Recorder dialog;
    Control(dialog, Line).setText("x");
    EXPECT_EQ(Control(dialog, Line).text(), "");
    EXPECT_FALSE(Control(dialog, Check).isChecked());
    EXPECT_EQ(ComboBox(dialog, Drop).selectedIndex(), -1);
    EXPECT_EQ(ListView(dialog, Table).selectedIndex(), -1);
    EXPECT_EQ(Trackbar(dialog, Slider).position(), -1);
    EXPECT_EQ(EditControl(dialog, Lines).lines(), StringList());
    EXPECT_EQ(SettingsTabControl(dialog, Tabs).currentSelection(), -1);
    EXPECT_FALSE(DateTimePicker(dialog, Date).value().isSet());
}

TEST(Controls, ComboBoxFindsItsItems) {
    Recorder dialog;
    dialog.createModeless();
    ComboBox combo(dialog, Drop);
    combo.setItems({"Camera 10", "Camera 1", "Screen"});
    EXPECT_EQ(combo.selectedIndex(), -1);
    EXPECT_EQ(combo.selectedKey({{"s", "Screen"}}, "none"), "none");
    EXPECT_TRUE(combo.selectString("scr"));
    EXPECT_EQ(combo.selectedKey({{"s", "Screen"}}, "none"), "s");
    EXPECT_FALSE(combo.selectString("x"));
    EXPECT_EQ(combo.selectedText(), "Screen");
    EXPECT_EQ(combo.findString(""), 0);
    combo.selectKey({{"c", "Camera 1"}}, "c");
    EXPECT_EQ(combo.selectedIndex(), 1);
}

TEST(Controls, TableKeepsRowsAndSorts) {
    Recorder dialog;
    dialog.createModeless();
    ListView table(dialog, Table);
    table.insertColumn(1, 50, "Size", ListView::Align::Right);
    table.deleteAllItems();
    table.setCellText(1, 2, "last");
    EXPECT_EQ(table.itemCount(), 3);
    table.insertEmptyRows(1);
    EXPECT_EQ(table.itemText(1, 3), "last");
    EXPECT_EQ(table.itemText(1, 9), "");

    for (int row = 0; const char* text : {"b", "C", "a", "B"}) table.setCellText(0, row++, text);
    table.sortByColumn(0);
    EXPECT_EQ(table.itemText(0, 0) + table.itemText(0, 1) + table.itemText(0, 2), "abB");
    table.sortByColumn(0, ListView::Order::Descending);
    EXPECT_EQ(table.itemText(0, 0) + table.itemText(0, 1) + table.itemText(0, 2), "CbB");

    table.selectRowByText(0, "a");
    EXPECT_EQ(table.selectedIndex(), 3);
    table.selectAll();
    EXPECT_EQ(table.selectedIndex(), -1);
    EXPECT_EQ(table.selectedItems(), std::vector<int>({0, 1, 2, 3}));
}

TEST(Controls, EditKeepsEmptyLinesAndAmpersands) {
    Recorder dialog;
    dialog.createModeless();
    EditControl lines(dialog, Lines);
    EXPECT_EQ(lines.lines(), StringList(""));
    lines.setText("a\n\nb");
    EXPECT_EQ(lines.lines(), StringList({"a", "", "b"}));
    EXPECT_EQ(lines.lineLength(7), 0);
    Control button(dialog, Push);
    button.setText("Yard & gate");
    EXPECT_EQ(button.text(), "Yard & gate");
}

}  // namespace
}  // namespace vardex

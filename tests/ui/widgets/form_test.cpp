#include "ui/widgets/form.h"

#include <gtest/gtest.h>

#include <QAccessible>
#include <QApplication>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>
#include <QTest>
#include <random>

#include "support/person.h"
#include "support/window_controls.h"
#include "texts/common_texts.h"
#include "ui/widgets/look.h"
#include "ui/widgets/tabs.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {
namespace {

namespace T {
inline constexpr Text first{u"First", u"Первый"};
inline constexpr Text second{u"Second", u"Второй"};
inline constexpr Text sentence{u"A text that is too long for a single line of this window",
                               u"Текст, который не помещается в одну строку этого окна"};
inline constexpr TextList units{{u"Days", u"Hours"}, {u"Дни", u"Часы"}};
}  // namespace T

TEST(Form, EveryFieldHasItsNameAndLabelsFadeWithTheirFields) {
    QWidget window;
    auto* form = new Form(&window);
    auto* edit = new QLineEdit;
    auto *number = spinBox(1, 9), *wide = spinBox(1, 9);
    auto* unit = comboBox(T::units);
    form->addRow(T::first, edit);
    QLayout* both = hbox({number, unit});
    form->addRow(T::second, both);
    form->addWideRow(T::first, wide);
    for (const auto& [field, name] : {std::pair<QWidget*, String>{edit, T::first},
                                      {number, T::second},
                                      {unit, T::second},
                                      {wide, T::first}}) {
        EXPECT_EQ(spokenName(*field), name);
    }
    QWidget* label = form->labelForField(both);
    number->setEnabled(false);
    EXPECT_TRUE(label->isEnabled());
    unit->setEnabled(false);
    EXPECT_FALSE(label->isEnabled());
}

TEST(Form, SlidersEndAtTheSamePlaceWhateverTheirValues) {
    QWidget window;
    auto* form = new Form(&window);
    auto *share = slider(0, 100), *seconds = slider(0, 9);
    form->addRow(T::first, withValue(share, [](int place) { return u"%1%"_s.arg(place); }));
    form->addRow(T::second, withValue(seconds, [](int place) { return u"%1 s"_s.arg(place); }));
    share->setValue(100);
    window.show();
    EXPECT_EQ(share->geometry().right(), seconds->geometry().right());
}

TEST(DeleteButton, ADoubleClickDeletesOneItem) {
    QDialog window;
    auto* list = new QLineEdit;
    int deleted = 0;
    auto* remove = deleteButton(T::first, [&] {
        ++deleted;
        list->setFocus();  // as lists do
    });
    window.setLayout(vbox({list, remove}));
    window.show();
    QTest::mouseClick(remove, Qt::LeftButton);
    QTest::mouseDClick(remove, Qt::LeftButton);
    QTest::mouseRelease(remove, Qt::LeftButton);
    EXPECT_EQ(deleted, 1);
    EXPECT_EQ(window.focusWidget(), list) << "or Enter would delete the next one";
    QTest::mouseClick(remove, Qt::LeftButton);
    EXPECT_EQ(deleted, 2);
}

/// Otherwise “Delete” would delete a row that nobody has marked.
TEST(RowList, OnlyAMarkedRowIsTheCurrentOne) {
    QWidget window;
    QTreeWidget* list = rowList(T::first);
    auto* other = new QLineEdit;
    window.setLayout(vbox({list, other}));
    const auto fill = [list] {
        list->clear();
        for (const auto* name : {"a", "b"})
            new QTreeWidgetItem(list, StringList{QString::fromLatin1(name)});
    };
    fill();
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    const auto clickSecond = [list] {
        const QPoint place = list->visualItemRect(list->topLevelItem(1)).center();
        QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::ControlModifier, place);
        QCoreApplication::processEvents();
    };
    clickSecond();
    EXPECT_EQ(list->currentItem(), list->topLevelItem(1));
    clickSecond();
    EXPECT_EQ(list->currentItem(), nullptr);
    fill();
    other->setFocus();
    list->setFocus();
    QCoreApplication::processEvents();
    EXPECT_EQ(list->currentItem(), nullptr);
    clickSecond();
    EXPECT_EQ(list->currentItem(), list->topLevelItem(1));
}

TEST(Form, HiddenRowsTakeNoRoomAndComeBackToTheirPlaces) {
    QWidget window;
    auto* form = new Form;
    window.setLayout(vbox({form, LayoutItem::space()}));
    auto *line = new QLineEdit, *other = new QLineEdit;
    auto *wrapped = paragraph(T::sentence, 20), *alsoWrapped = paragraph(T::sentence, 20);
    auto* number = spinBox(1, 9);
    QLayout* layout = hbox({number, button(T::first)});
    form->addRow(T::first, line);
    form->addRow(wrapped);
    form->addRow(T::second, other);
    form->addRow(alsoWrapped);
    form->addRow(layout);
    const std::pair<LayoutItem, QWidget*> rows[] = {{line, line},
                                                    {wrapped, wrapped},
                                                    {other, other},
                                                    {alsoWrapped, alsoWrapped},
                                                    {layout, number}};
    window.resize(300, 500);
    window.show();

    std::minstd_rand random;
    for (int i = 0; i < 2000; ++i) {
        const auto choice = random();
        const auto isChosen = [&](std::size_t row) { return (choice >> row & 1) == 1; };
        for (std::size_t row = 0; row < std::size(rows); ++row)
            form->setRowVisible(rows[row].first, isChosen(row));
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest);
        int end = 0;
        for (std::size_t row = 0; row < std::size(rows); ++row) {
            const QWidget& field = *rows[row].second;
            ASSERT_EQ(field.isVisible(), isChosen(row));
            if (!field.isVisible()) continue;
            ASSERT_GE(field.height(), neededHeight(field)) << "row " << row;
            ASSERT_GE(field.y(), end) << "row " << row;
            end = field.geometry().bottom();
        }
    }
}

TEST(Form, WidgetsFollowTheirBoxAndThatOneFollowsItsOwn) {
    QWidget window;
    auto *outer = checkBox(T::first), *inner = checkBox(T::second);
    auto* edit = new QLineEdit;
    enableWith(outer, {inner});
    enableWith(inner, {edit});
    window.setLayout(vbox({outer, inner, edit}));
    window.show();
    EXPECT_FALSE(inner->isEnabled() || edit->isEnabled()) << "off from the start";
    click(window, T::first);
    click(window, T::second);
    EXPECT_TRUE(edit->isEnabled());
    click(window, T::first);
    EXPECT_FALSE(edit->isEnabled()) << "its box is checked, but off";
}

TEST(Form, AScreenReaderSaysWhatStandsBesideASlider) {
    QWidget window;
    QSlider* level = slider(0, 100);
    window.setLayout(withValue(level, [](int place) { return u"%1 %"_s.arg(place * 0.4); }));
    level->setValue(20);
    QAccessibleInterface* heard = QAccessible::queryAccessibleInterface(level);
    EXPECT_EQ(heard->text(QAccessible::Value), u"8 %"_s);
    EXPECT_EQ(heard->valueInterface()->currentValue(), 8);
    EXPECT_EQ(heard->valueInterface()->maximumValue(), 40);
    heard->valueInterface()->setCurrentValue(4);
    EXPECT_EQ(level->value(), 10);
}

TEST(Form, LongContentScrollsAndItsButtonsStayInSight) {
    for (const int lines : {3, 300}) {
        QDialog window;
        auto* form = new Form;
        for (int i = 0; i < lines; ++i) form->addRow(T::first, new QLineEdit);
        setScrollingLayout(&window, form, okCancel(&window));
        window.show();
        EXPECT_LE(window.height(), window.screen()->availableSize().height());
        EXPECT_EQ(form->parentWidget()->height() > window.height(), lines == 300);
        window.resize(1, 1);
        click(window, CommonTexts::ok);
        EXPECT_EQ(window.result(), QDialog::Accepted);
    }
}

TEST(Form, OnlyThePageThatIsTooHighScrolls) {
    QDialog window;
    auto* tabs = new Tabs;
    for (const int lines : {3, 300}) {
        auto* page = new QWidget;
        auto* form = new Form;
        for (int i = 0; i < lines; ++i) form->addRow(T::first, new QLineEdit);
        setScrollingLayout(page, form);
        tabs->addPage(page, T::second);
    }
    setScrollingLayout(&window, vbox({tabs}), okCancel(&window));
    window.show();
    EXPECT_EQ(window.height(), mostHeight(window));
    const auto scrolls = [&] {
        return std::ranges::any_of(window.findChildren<QScrollBar*>(), &QWidget::isVisible);
    };
    EXPECT_FALSE(scrolls());
    tabs->setCurrentIndex(1);
    EXPECT_TRUE(scrolls());
}

/// A page of a window, a window that scrolls anyway, and one that usually does not.
TEST(Form, WhatIsWiderThanTheScreenScrollsSideways) {
    applyLook();
    enum Kind { Page, Scrolling, Usual };
    const std::pair<Kind, int> cases[] = {{Page, 600},  {Scrolling, 600},  {Usual, 600},
                                          {Page, 1600}, {Scrolling, 1600}, {Usual, 1600}};
    for (const auto& [kind, width] : cases) {
        SCOPED_TRACE(testing::Message() << kind << ", " << width);
        QDialog window;
        auto *left = new QLineEdit, *right = new QLineEdit;
        left->setMinimumWidth(width);
        QLayout* rows = vbox({hbox({left, right})});
        if (kind == Page) {
            auto* page = new QWidget;
            setScrollingLayout(page, rows);
            auto* tabs = new Tabs;
            tabs->addPage(page, T::second);
            rows = vbox({tabs});
        }
        if (kind == Usual)
            window.setLayout(vbox({rows, okCancel(&window)}));
        else
            setScrollingLayout(&window, rows, okCancel(&window));
        window.show();
        QCoreApplication::sendPostedEvents();
        EXPECT_LE(window.width(), mostWidth(window));
        EXPECT_EQ(std::ranges::count_if(window.findChildren<QScrollBar*>(), &QWidget::isVisible),
                  width == 1600);
        left->setFocus();
        QTest::keyClick(left, Qt::Key_Tab);
        EXPECT_EQ(window.focusWidget(), right);
        EXPECT_TRUE(window.rect().contains(right->mapTo(&window, right->rect().center())));
        click(window, CommonTexts::ok);
        EXPECT_EQ(window.result(), QDialog::Accepted);
    }
}

}  // namespace
}  // namespace vardex

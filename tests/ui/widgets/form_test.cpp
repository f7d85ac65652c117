#include "ui/widgets/form.h"

#include <gtest/gtest.h>

#include <QAccessible>
#include <QApplication>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>

#include "support/person.h"
#include "texts/common_texts.h"
#include "ui/widgets/tabs.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {
namespace {

namespace T {
inline constexpr Text first{u"First", u"Первый"};
inline constexpr Text second{u"Second", u"Второй"};
inline constexpr TextList units{{u"Days", u"Hours"}, {u"Дни", u"Часы"}};
}  // namespace T

TEST(Form, EveryFieldHasItsNameAndLabelsFadeWithTheirFields) {
    QWidget window;
    auto* form = new Form(&window);
    auto* edit = new QLineEdit;
    auto *number = spinBox(1, 9), *wide = spinBox(1, 9);
    auto* unit = comboBox(T::units);
    form->addRow(T::first, edit);
    form->addRow(T::second, hbox({number, unit}));
    form->addWideRow(T::first, wide);
    for (const auto& [field, name] : {std::pair<QWidget*, String>{edit, T::first},
                                      {number, T::second},
                                      {unit, T::second},
                                      {wide, T::first}}) {
        EXPECT_EQ(spokenName(*field), name);
    }
    QWidget* label = form->labelForField(edit);
    EXPECT_TRUE(label->isEnabled());
    edit->setEnabled(false);
    EXPECT_FALSE(label->isEnabled());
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

}  // namespace
}  // namespace vardex

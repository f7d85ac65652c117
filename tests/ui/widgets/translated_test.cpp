#include "ui/widgets/translated.h"

#include <gtest/gtest.h>

#include <QTest>

#include "support/person.h"
#include "texts/common_texts.h"
#include "ui/widgets/form.h"
#include "ui/widgets/look.h"
#include "ui/widgets/windows.h"

namespace vardex {
namespace {

namespace T {
inline constexpr Text window{u"Window", u"Окно"};
inline constexpr Text brief{u"Short", u"Слова, которые занимают гораздо больше места, чем одно"};
inline constexpr TextMap units{
    {{u"24", u"Days", u"Дни недели и выходные"}, {u"1", u"Hours", u"Часы"}}};
}  // namespace T

void speak(const Name& language) {
    UiText::loadLanguage(language);
    applyLook();
    QCoreApplication::processEvents();
}

class Translated : public testing::Test {
protected:
    void SetUp() override { speak(Languages::english); }
    void TearDown() override { speak(Languages::english); }
};

TEST_F(Translated, EverythingFollowsTheLanguageAsLongAsItLives) {
    QDialog window;
    setTitle(&window, T::window);
    auto* units = comboBox(T::units);
    auto* picture = new QWidget;
    setSpokenName(picture, T::window);
    auto* form = new Form(&window);
    form->addRow(T::brief, units);
    form->addRow(groupBox(T::brief, vbox({checkBox(T::brief), radioButton(T::brief), picture})));
    form->addRow(button(T::brief));
    form->addRow(okCancel(&window));
    auto* gone = label(T::brief);
    form->addRow(gone);
    units->setCurrentIndex(1);
    window.show();
    EXPECT_EQ(units->currentData(), u"1"_s);
    const int narrow = units->width();

    delete gone;
    speak(Languages::russian);
    EXPECT_EQ(window.windowTitle(), u"Vardex - Окно"_s);
    EXPECT_EQ(picture->accessibleName(), u"Окно"_s);
    EXPECT_EQ(units->currentText() + units->currentData().toString(), u"Часы1"_s);
    EXPECT_GT(units->width(), narrow) << "as wide as its longest choice";
    const String texts = textsIn(window).join(u'\n');
    EXPECT_FALSE(texts.contains(u"Short"_s) || texts.contains(u"Cancel"_s)) << texts.toStdString();
}

TEST_F(Translated, AParagraphIsNeverCutOff) {
    QDialog window;
    QLabel* text = paragraph(T::brief, 20);
    auto* layout = new QVBoxLayout(&window);
    layout->addWidget(text);
    window.show();
    const auto isWhole = [&] { return text->height() >= text->heightForWidth(text->width()); };
    EXPECT_TRUE(isWhole());

    speak(Languages::russian);
    EXPECT_TRUE(isWhole()) << "a longer text";
    window.resize(text->width() * 3, 1);
    QTest::qWait(1);
    EXPECT_TRUE(isWhole()) << "as low as it can be";
    window.resize(1, 1);
    QTest::qWait(1);
    EXPECT_TRUE(isWhole()) << "and as narrow";
}

TEST_F(Translated, EnterPressesTheButtonWithTheFocusElseTheDefaultOne) {
    QDialog window;
    int pressed = 0;
    auto* other = button(T::brief, [&] { ++pressed; });
    auto* field = spinBox(1, 2);
    window.setLayout(vbox({other, field, okCancel(&window)}));
    window.show();
    QTest::keyClick(other, Qt::Key_Return);
    EXPECT_EQ(pressed, 1);
    EXPECT_TRUE(window.isVisible());
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(pressed, 1);
    EXPECT_EQ(window.result(), QDialog::Accepted);
}

}  // namespace
}  // namespace vardex

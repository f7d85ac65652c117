#include "ui/widgets/tabs.h"

#include <gtest/gtest.h>

#include <QTabBar>
#include <QTest>

#include "support/person.h"
#include "texts/common_texts.h"

namespace vardex {
namespace {

TEST(Tabs, AskBeforeAPageIsLeftWhateverTheWay) {
    Tabs tabs;
    for (const Text& caption : {CommonTexts::apply, CommonTexts::help, CommonTexts::browse})
        tabs.addPage(new QWidget, caption);
    tabs.show();
    bool stays = true;
    int asked = 0;
    tabs.mayLeave = [&] {
        ++asked;
        return !stays;
    };
    const auto key = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        return [&tabs, key, modifiers] { QTest::keyClick(tabs.tabBar(), key, modifiers); };
    };
    const struct {
        const char* way;
        std::function<void()> go;
        int from, to;
    } cases[] = {
        {"mouse", [&] { click(tabs, CommonTexts::browse); }, 0, 2},
        {"right", key(Qt::Key_Right), 0, 1},
        {"left", key(Qt::Key_Left), 2, 1},
        {"home", key(Qt::Key_Home), 2, 0},
        {"end", key(Qt::Key_End), 0, 2},
        {"Ctrl+Tab", key(Qt::Key_Tab, Qt::ControlModifier), 0, 1},
        {"Ctrl+Shift+Tab", key(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier), 1, 0},
    };
    for (const auto& [way, go, from, to] : cases) {
        for (const bool keeps : {true, false}) {
            tabs.setCurrentIndex(from);
            stays = keeps;
            asked = 0;
            go();
            EXPECT_EQ(tabs.currentIndex(), keeps ? from : to) << way;
            EXPECT_EQ(asked, 1) << way;
        }
    }
    // There is no page to leave.
    asked = 0;
    tabs.setCurrentIndex(2);
    key(Qt::Key_Right)();
    click(tabs, CommonTexts::browse);
    EXPECT_EQ(asked, 0);
}

}  // namespace
}  // namespace vardex

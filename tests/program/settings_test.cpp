#include <gtest/gtest.h>

#include "program/prepared_world.h"
#include "program/running_program.h"
#include "support/test_desktop.h"
#include "support/wait_until.h"
#include "texts/change_password.h"
#include "texts/dialog_texts.h"
#include "texts/language.h"
#include "texts/password.h"
#include "texts/settings_window.h"
#include "texts/task_editor.h"
#include "texts/task_list.h"

namespace vardex {
namespace {

/// Somebody uses the windows of the real program by keyboard.
class SettingsInUse : public testing::Test {
protected:
    void begin(const String& language) {
        ASSERT_TRUE(desktop_.isThere());
        UiText::loadLanguage(language);
        world_ = std::make_unique<PreparedWorld>(
            2, LoopbackCamera::Options(),
            u"<Interface wizardDisabled='TRUE' language='%1'/>"_s.arg(language));
        start();
        ASSERT_TRUE(appears(DialogTexts::messageCaption));
    }
    void start() {
        program_ = std::make_unique<RunningProgram>(world_->folder(), StringList(),
                                                    RunningProgram::Display::Ours);
    }

    void press(const String& keys) const { desktop_.use(u"key --delay 40 "_s + keys); }
    void type(const String& text) const { desktop_.use(u"type --delay 40 "_s + text); }
    bool appears(const String& title) const {
        const bool appeared = waitUntil([&] { return desktop_.activeWindow() == title; });
        EXPECT_TRUE(appeared) << title.toStdString() << " instead of "
                              << desktop_.activeWindow().toStdString();
        return appeared;
    }
    bool opens(const Text& title) const { return appears(DialogTexts::windowCaption(title)); }

    const TestDesktop desktop_;
    std::unique_ptr<PreparedWorld> world_;
    std::unique_ptr<RunningProgram> program_;
};

TEST_F(SettingsInUse, ANewPasswordIsAskedForAtTheNextStart) {
    begin(Languages::english);
    press(u"Tab space"_s);
    ASSERT_TRUE(opens(SettingsWindowTexts::title));
    press(u"End"_s + u" Tab"_s.repeated(10) + u" space"_s);
    ASSERT_TRUE(opens(ChangePasswordTexts::title));
    type(u"secret"_s);
    press(u"Tab"_s);
    type(u"secret"_s);
    press(u"Return"_s);
    ASSERT_TRUE(opens(SettingsWindowTexts::title));
    press(u"shift+Tab shift+Tab Return"_s);
    ASSERT_TRUE(appears(DialogTexts::messageCaption));

    EXPECT_LT(program_->terminate(), std::chrono::seconds(3));
    start();
    ASSERT_TRUE(opens(PasswordTexts::title));
    type(u"secret"_s);
    press(u"Return"_s);
    EXPECT_TRUE(appears(DialogTexts::messageCaption));
}

TEST_F(SettingsInUse, ATaskTakesASourceOffItsCameraAndGivesItBack) {
    begin(Languages::russian);
    ASSERT_TRUE(waitUntil([&] { return world_->isRecorded(1); }));
    const StringList films = world_->videos(1);
    // The last camera's menu: its schedule.
    const QRect window = desktop_.window(DialogTexts::messageCaption);
    // Its picture adds items to the menu. It has a blue corner.
    ASSERT_TRUE(waitUntil([&] {
        const QColor corner =
            desktop_.screen().picture().pixelColor(window.topLeft() + QPoint(973, 537));
        return corner.blue() > 220 && corner.red() < 50;
    }));
    const std::size_t windows = desktop_.windowCount(u"vardex"_s);
    desktop_.click(window.topLeft() + QPoint(750, 300), 3);
    ASSERT_TRUE(waitUntil([&] { return desktop_.windowCount(u"vardex"_s) > windows; }));
    press(u"Down Down Down Down Return"_s);
    ASSERT_TRUE(opens(TaskListTexts::title));
    press(u"Tab space"_s);
    ASSERT_TRUE(opens(TaskEditorTexts::title));
    const auto timeIn = [](int seconds) {
        return DateTime::now().addSeconds(seconds).format().right(8).remove(u':');
    };
    press(u"Tab Tab Tab Tab"_s);
    type(timeIn(6));
    press(u"Tab Tab Tab Tab"_s);
    type(timeIn(10));
    press(u"Tab End Return"_s);
    ASSERT_TRUE(opens(TaskListTexts::title));
    press(u"Return"_s);
    ASSERT_TRUE(appears(DialogTexts::messageCaption));
    EXPECT_TRUE(world_->camera(2).waitForReaders(0));
    EXPECT_TRUE(world_->camera(2).waitForReaders(1));
    EXPECT_EQ(world_->videos(1), films) << "the neighbour's film is not cut";
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include "program/installed_program.h"
#include "program/prepared_world.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/played_file.h"
#include "support/test_desktop.h"
#include "support/update_maker.h"
#include "support/wait_until.h"
#include "texts/about.h"
#include "texts/common_texts.h"
#include "texts/dialog_texts.h"
#include "texts/language.h"
#include "texts/settings_window.h"
#include "texts/update_page.h"
#include "texts/updates.h"

namespace vardex {
namespace {

/// The installed program with four cameras, and somebody who publishes its next version.
class Updates : public testing::Test {
protected:
    void begin(RunningProgram::Display display, const StringList& arguments = {}) {
        UiText::loadLanguage(Languages::english);
        maker_.publishVersion(installed_.nextVersion(), installed_.nextArchive());
        FileTools::writeFile(world_.folder().filePath(u"services"_s), maker_.services());
        program_ = std::make_unique<RunningProgram>(world_.folder(), arguments, display,
                                                    installed_.link());
        ASSERT_TRUE(waitUntil([&] { return world_.isRecorded(2); }, std::chrono::seconds(30)));
    }
    bool isUpdated() const {
        return installed_.versionOf(program_->pid()) == installed_.nextVersion();
    }
    /// Every film before and after, the last ones too, once the program has ended.
    void expectWholeFilms() {
        EXPECT_TRUE(waitUntil([&] { return world_.videos(1).size() >= 2; }));
        EXPECT_GE(program_->terminate().count(), 0);
        for (int camera = 1; camera < 4; ++camera) {
            EXPECT_GE(world_.videos(camera).size(), 2);
            for (const String& film : world_.videos(camera)) {
                const PlayedFile played = playFile(film);
                EXPECT_EQ(String(), played.error) << film.toStdString();
                EXPECT_FALSE(played.pictures.empty()) << film.toStdString();
            }
        }
    }

    const InstalledProgram installed_;
    UpdateMaker maker_;
    PreparedWorld world_{4, {}, u"<Interface wizardDisabled='TRUE' language='English'/>"_s};
    std::unique_ptr<RunningProgram> program_;
};

TEST_F(Updates, SomebodyUpdatesByHand) {
    const TestDesktop desktop;
    ASSERT_TRUE(desktop.isThere());
    begin(RunningProgram::Display::Ours);
    const auto appears = [&](const String& title) {
        const bool appeared = waitUntil([&] { return desktop.activeWindow() == title; });
        EXPECT_TRUE(appeared) << title.toStdString() << " instead of "
                              << desktop.activeWindow().toStdString();
        return appeared;
    };
    ASSERT_TRUE(appears(DialogTexts::messageCaption));
    desktop.use(u"getactivewindow windowmove 50 60"_s);
    const auto place = [&] { return desktop.window(DialogTexts::messageCaption); };
    ASSERT_TRUE(waitUntil([&] { return place().y() >= 60; }));
    const QRect before = place();

    desktop.use(u"key --delay 40 Tab space"_s);
    ASSERT_TRUE(appears(DialogTexts::windowCaption(SettingsWindowTexts::title)));
    EXPECT_TRUE(desktop.clickText(UpdatePageTexts::caption));
    EXPECT_TRUE(desktop.clickText(UpdatePageTexts::checkNow));
    ASSERT_TRUE(appears(DialogTexts::messageCaption));
    EXPECT_TRUE(desktop.clickText(CommonTexts::ok)) << "to the question";
    if (!desktop.clickText(u"Vardex starts anew"_s))
        desktop.screen().picture().save(u"/tmp/t5/shot.png"_s);
    EXPECT_TRUE(desktop.clickText(CommonTexts::ok));
    ASSERT_TRUE(appears(DialogTexts::windowCaption(SettingsWindowTexts::title)));
    EXPECT_FALSE(isUpdated()) << "a dialog is open";
    const std::int64_t begin = tickMs();
    EXPECT_TRUE(desktop.clickText(CommonTexts::cancel));
    ASSERT_TRUE(waitUntil([&] { return isUpdated() && place() == before; }));
    EXPECT_LT(tickMs() - begin, 5000);

    expectWholeFilms();
}

}  // namespace
}  // namespace vardex

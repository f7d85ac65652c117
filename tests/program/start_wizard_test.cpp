#include <gtest/gtest.h>

#include <QDirIterator>

#include "app/settings_file.h"
#include "archive/archive_paths.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/screen_text.h"
#include "support/test_desktop.h"
#include "support/wait_until.h"
#include "texts/common_texts.h"
#include "texts/dialog_texts.h"
#include "texts/language.h"
#include "texts/start_wizard.h"
#include "texts/zone_mask.h"

namespace vardex {
namespace {

namespace T = StartWizardTexts;

/// Somebody in front of the real program, which opens with the start wizard. In its settings stands
/// nothing but the test camera, in whose picture something moves.
class StartWizardInUse : public testing::Test {
protected:
    StartWizardInUse() { qputenv("VARDEX_TEST_CAMERA", "1"); }
    ~StartWizardInUse() override {
        qunsetenv("VARDEX_TEST_CAMERA");
        UiText::loadLanguage(Languages::english);
    }

    /// Until its choices are alive.
    void begin(const String& language) {
        ASSERT_TRUE(desktop_.isThere());
        UiText::loadLanguage(language);
        FileTools::writeFile(
            data() + FileNames::defaultSettings,
            toByteString(u"<Vardex><Model><Source id='1' name='Yard' type='device'"
                         u" on='T' address='Test camera' captureInterval='100'/>"
                         u"</Model><Interface language='%1'/></Vardex>"_s.arg(language)));
        program_.emplace(world_, StringList(), RunningProgram::Display::Ours);
        ASSERT_TRUE(opens(T::title));
        ASSERT_TRUE(waitUntil([this] { return shows(T::changeLater); }));
    }
    bool appears(const String& title) const {
        const bool isThere = waitUntil([&] { return desktop_.activeWindow() == title; });
        EXPECT_TRUE(isThere) << title.toStdString() << " is not there, but "
                             << desktop_.activeWindow().toStdString();
        return isThere;
    }
    bool opens(const Text& title) const { return appears(DialogTexts::windowCaption(title)); }
    bool shows(const String& text) const {
        const QRect window = desktop_.window(desktop_.activeWindow());
        return !findText(desktop_.screen().picture(), text, window).isEmpty();
    }
    String data() const { return RunningProgram::dataFolder(world_) + u'/'; }
    /// Of the first such recording; 0 when there is none.
    qint64 recordedBytes(const String& pattern) const {
        QDirIterator files(data() + FileNames::archive, {pattern}, QDir::Files,
                           QDirIterator::Subdirectories);
        return files.hasNext() ? files.nextFileInfo().size() : 0;
    }
    /// A film of the motion grows.
    void expectFilm() {
        qint64 first = 0;
        EXPECT_TRUE(waitUntil([&] { return (first = recordedBytes(u"*.ogv"_s)) > 0; }));
        EXPECT_TRUE(waitUntil([&] { return recordedBytes(u"*.ogv"_s) > first; }));
    }

    const TestDesktop desktop_;
    const QTemporaryDir world_;
    std::optional<RunningProgram> program_;
};

TEST_F(StartWizardInUse, AnArrowKeyAndEnterMakeItRecord) {
    begin(Languages::russian);
    desktop_.use(u"key Down Return"_s);
    ASSERT_TRUE(opens(ZoneMaskTexts::title));
    desktop_.use(u"key Return"_s);
    ASSERT_TRUE(appears(T::doneCaption));
    desktop_.use(u"key Return"_s);
    expectFilm();
    EXPECT_GE(program_->terminate().count(), 0);
}

TEST_F(StartWizardInUse, SoDoSomeClicks) {
    begin(Languages::english);
    ASSERT_TRUE(desktop_.clickText(T::motionVideo) && desktop_.clickText(T::next));
    ASSERT_TRUE(opens(ZoneMaskTexts::title) && desktop_.clickText(CommonTexts::ok));
    ASSERT_TRUE(appears(T::doneCaption) && desktop_.clickText(CommonTexts::ok));
    expectFilm();
    EXPECT_GE(program_->terminate().count(), 0);
}

TEST_F(StartWizardInUse, AnEndFromOutsideIsNotLost) {
    begin(Languages::english);
    const std::int64_t took = program_->terminate().count();
    EXPECT_GE(took, 0);
    EXPECT_LT(took, 3000);
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include "archive/archive_paths.h"
#include "frame/jpeg.h"
#include "program/prepared_world.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/played_file.h"
#include "support/test_desktop.h"
#include "support/wait_until.h"
#include "texts/archive_viewer.h"
#include "texts/dialog_texts.h"
#include "texts/language.h"

namespace vardex {
namespace {

/// Something happened on an earlier day; the cameras go on recording while somebody looks for it.
TEST(ArchiveJourney, FindsTheMinuteAndDeletesBesideARecorder) {
    const TestDesktop desktop;
    ASSERT_TRUE(desktop.isThere());
    UiText::loadLanguage(Languages::english);
    PreparedWorld world(2, {}, u"<Interface wizardDisabled='TRUE' language='English'/>"_s);
    RunningProgram program(world.folder(), {}, RunningProgram::Display::Ours);
    ASSERT_TRUE(waitUntil([&] { return world.isRecorded(4); }, std::chrono::seconds(20)));

    /// Today's folder of a recording, as if it were that minute's.
    const auto thatMinute = [](const String& path) {
        return path.section(u'/', 0, -7) + u"/2024/05/07/13/45/"_s;
    };
    const String photos = thatMinute(world.photos(1).first());
    for (const QColor& color : {QColor(Qt::magenta), QColor(Qt::cyan)}) {
        QImage image(320, 240, QImage::Format_BGR888);
        image.fill(color);
        FileTools::writeFile(photos + color.name().mid(1) + u".jpg"_s, Jpeg::encode(image, 90));
    }
    const String recording = world.videos(1).first(), film = thatMinute(recording) + u"old.ogv"_s;
    ASSERT_TRUE(FileTools::copy(recording, film));

    const String title = DialogTexts::windowCaption(ArchiveTexts::title);
    const auto at = [&](int x, int y) { return desktop.window(title).topLeft() + QPoint(x, y); };
    const auto open = [&] {
        desktop.click(desktop.window(DialogTexts::messageCaption).topLeft() + QPoint(307, 20));
        return waitUntil([&] { return desktop.activeWindow() == title; });
    };
    const auto shows = [&](const QColor& color) {
        return waitUntil([&] {
            const QColor seen = desktop.screen().picture().pixelColor(at(376, 297));
            return std::abs(seen.red() - color.red()) + std::abs(seen.green() - color.green()) < 40;
        });
    };
    const auto confirm = [&] {
        ASSERT_TRUE(waitUntil([&] { return desktop.activeWindow() != title; }));
        desktop.use(u"key --delay 100 Left Return"_s);
    };

    ASSERT_TRUE(open());
    EXPECT_TRUE(desktop.clickText(u"2024-05-07"_s));
    EXPECT_TRUE(shows(Qt::magenta));
    desktop.click(at(612, 522));
    EXPECT_TRUE(shows(Qt::cyan)) << "the next picture";
    desktop.click(at(140, 522));
    EXPECT_TRUE(shows(Qt::magenta)) << "the one before";

    EXPECT_TRUE(desktop.clickText(FilmPageTexts::tab));
    EXPECT_TRUE(desktop.clickText(FilmPageTexts::thisFilm)) << "the page has opened";
    EXPECT_TRUE(desktop.clickText(u"2024-05-07"_s));
    desktop.click(at(885, 585));
    confirm();
    EXPECT_TRUE(waitUntil([&] { return !FileTools::exists(film); }));
    // Today's only film is still being written.
    ASSERT_TRUE(waitUntil([&] { return desktop.activeWindow() == title; }));
    desktop.click(at(782, 585));
    confirm();
    EXPECT_TRUE(desktop.clickText(u"OK"_s)) << "the viewer says what it kept";
    EXPECT_TRUE(waitUntil([&] { return desktop.activeWindow() == title; }));

    EXPECT_GE(program.terminate().count(), 0);
    const PlayedFile kept = playFile(recording);
    EXPECT_EQ(kept.error, String());
    EXPECT_GT(kept.pictures.size(), 20U);
}

}  // namespace
}  // namespace vardex

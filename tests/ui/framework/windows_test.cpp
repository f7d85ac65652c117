#include <gtest/gtest.h>

#include <QFontMetrics>
#include <QTemporaryDir>
#include <QTest>

#include "runtime/files.h"
#include "runtime/password.h"
#include "runtime/paths.h"
#include "support/modal.h"
#include "support/wait_until.h"
#include "texts/common_texts.h"
#include "ui/framework/file_dialogs.h"
#include "ui/framework/folder_browser.h"
#include "ui/framework/font_spec.h"
#include "ui/framework/help.h"
#include "ui/framework/look.h"
#include "ui/framework/message_box.h"
#include "ui/framework/password_dialog.h"
#include "ui/framework/preview_control.h"
#include "ui/framework/progress_window.h"
#include "ui/framework/update_progress_dialog.h"

namespace vardex {
namespace {

constexpr int kMessageWindow = 113, kProgressWindow = 113;

// --- messages ------------------------------------------------------------------------------------

TEST(Messages, AnswerWithTheButtonOrTheCarefulOne) {
    using Buttons = MessageBox::Buttons;
    const auto press = [](int id) { return [id](QWidget& window) { click(window, id); }; };
    const auto key = [](Qt::Key key) {
        return [key](QWidget& window) { QTest::keyClick(&window, key); };
    };
    const struct {
        Buttons buttons;
        std::function<void(QWidget&)> act;
        Answer answer;
    } cases[] = {
        {Buttons::Ok, press(1), Answer::Ok},
        {Buttons::Ok, key(Qt::Key_Escape), Answer::Ok},
        {Buttons::OkCancel, key(Qt::Key_Return), Answer::Ok},
        {Buttons::OkCancel, key(Qt::Key_Escape), Answer::Cancel},
        {Buttons::YesNo, press(6), Answer::Yes},
        {Buttons::YesNo, [](QWidget& window) { window.close(); }, Answer::No},
        {Buttons::YesNoCancel, press(7), Answer::No},
        {Buttons::YesNoCancel, key(Qt::Key_Escape), Answer::Cancel},
    };
    for (const auto& [buttons, act, answer] : cases) {
        whenModal(kMessageWindow, act);
        EXPECT_EQ(showMessage(nullptr, {.text = "<b>Sure?", .buttons = buttons}), answer);
    }
}

// --- password ------------------------------------------------------------------------------------

TEST(PasswordDialog, LetsOnlyThePasswordIn) {
    EXPECT_TRUE(PasswordDialog::run(""));
    const String stored = hashPassword("Sésame");

    whenModal(108, [](QWidget& window) {
        typeInto(window, PasswordDialog::PasswordEdit, "Sésame");
        click(window, PasswordDialog::OkButton);
    });
    EXPECT_TRUE(PasswordDialog::run(stored));

    whenModal(108, [](QWidget& window) { window.close(); });
    EXPECT_FALSE(PasswordDialog::run(stored));
}

TEST(PasswordDialog, PausesAfterAWrongEntryAndEndsWithTheFifth) {
    int boxes = 0;
    answerMessagesWith([&](const MessageBox&) {
        ++boxes;
        return Answer::Ok;
    });
    PasswordDialog dialog(hashPassword("right"), Milliseconds(1));
    whenModal(108, [&](QWidget& window) {
        typeInto(window, PasswordDialog::PasswordEdit, "RIGHT");
        QWidget& ok = controlOf(window, PasswordDialog::OkButton);
        for (int entry = 1; entry <= 5; ++entry) {
            ASSERT_TRUE(waitUntil([&] { return ok.isEnabled(); }));
            click(window, PasswordDialog::OkButton);
            EXPECT_FALSE(ok.isEnabled());
            EXPECT_EQ(boxes, entry);
        }
    });
    EXPECT_EQ(dialog.showModal(), EndCodes::cancel);
    answerMessagesWith({});
}

// --- progress ------------------------------------------------------------------------------------

struct Job : TransferSource {
    int percent() const override { return done; }
    std::uint64_t totalBytes() const override { return 50'000; }
    mutable std::atomic<int> done = 40;
};

TEST(ProgressWindow, EndsWithItsJobOrItsButton) {
    Job job;
    whenModal(kProgressWindow, [&](QWidget& window) {
        EXPECT_FALSE(controlOf(window, EndCodes::cancel).isVisible());
        job.done = 100;
    });
    EXPECT_TRUE(ProgressWindow::run(nullptr, job, {"Sending", "Title", ""}));

    EXPECT_TRUE(ProgressWindow::run(nullptr, job, {"Sending", "Title", ""})) << "done already";

    job.done = 10;
    whenModal(kProgressWindow, [&](QWidget& window) { click(window, EndCodes::cancel); });
    EXPECT_FALSE(ProgressWindow::run(nullptr, job, {"Sending", "Title", "Stop"}));

    whenModal(12003, [&](QWidget&) { job.done = 100; });
    EXPECT_TRUE(UpdateProgressDialog::run(nullptr, job, "Downloading", "Title"));
}

TEST(TransferFigures, TellAmountTimeAndSpeed) {
    UiText::loadLanguage(Languages::english);
    TransferFigures figures;
    // The measurement begins with the first news; figures lag one step behind the bar.
    auto view = figures.step(20, 50'000, 1000);
    ASSERT_TRUE(view);
    EXPECT_EQ(view->percent, 20);
    EXPECT_EQ(view->progress + view->speed, "");
    EXPECT_FALSE(figures.step(20, 50'000, 1500));
    figures.step(40, 50'000, 2000);
    view = figures.step(50, 50'000, 3000);
    ASSERT_TRUE(view);
    EXPECT_EQ(view->progress, "6 seconds left  (19.53 KB of 48.83 KB)");
    EXPECT_EQ(view->speed, "Speed: 4.88 KB/s");
    // A new transfer starts a new measurement.
    view = figures.step(5, 50'000, 4000);
    EXPECT_EQ(view->progress + view->speed, "");
    EXPECT_EQ(figures.step(99, 50'000, 5000)->percent, 100);
}

// --- files and folders ---------------------------------------------------------------------------

TEST(FolderBrowser, StartsWhereItIsToldAndMakesFolders) {
    QTemporaryDir root;
    const String start = root.filePath("archive");
    FileTools::createFolders(start);

    whenModal(13153, [&](QWidget& window) { click(window, FolderBrowser::OkButton); });
    EXPECT_EQ(browseForFolder(nullptr, "Where?", start), start);

    whenModal(13153, [&](QWidget& window) {
        click(window, FolderBrowser::NewButton);
        // The name is being edited: Enter takes it.
        QTest::keyClick(window.focusWidget(), Qt::Key_Return);
        click(window, FolderBrowser::OkButton);
    });
    const String made = browseForFolder(nullptr, "Where?", start);
    EXPECT_TRUE(made.startsWith(start + '/')) << made.toStdString();
    EXPECT_TRUE(FileTools::folderExists(made));

    whenModal(13153, [&](QWidget& window) {
        answerMessagesWith([](const MessageBox&) { return Answer::Ok; });
        typeInto(window, FolderBrowser::PathEdit, start + "/nowhere");
        click(window, FolderBrowser::OkButton);
        EXPECT_TRUE(window.isVisible());
        answerMessagesWith({});
        click(window, FolderBrowser::CancelButton);
    });
    EXPECT_EQ(browseForFolder(nullptr, "Where?", root.filePath("gone")), "");
}

TEST(FileDialog, ReturnsThePathWithItsExtension) {
    QTemporaryDir root;
    whenModal(kFileDialogId, [&](QWidget& window) {
        auto* name = window.findChild<QWidget*>("fileNameEdit");
        name->setFocus();
        QTest::keyClicks(name, "yard");
        QTest::keyClick(name, Qt::Key_Return);
    });
    EXPECT_EQ(showFileDialog(nullptr, {.title = "Save",
                                       .mode = FileDialog::Mode::Save,
                                       .filters = {{"Pictures", "*.jpg;*.png"}},
                                       .folder = root.path(),
                                       .defaultExtension = "jpg"}),
              root.filePath("yard.jpg"));
}

// --- help ----------------------------------------------------------------------------------------

TEST(Help, OpensThePageOfTheLanguageOrSaysThatItCannot) {
    String opened;
    Help::openWith([&](const String& target) {
        opened = target;
        return true;
    });
    UiText::loadLanguage(Languages::russian);
    FileTools::writeFile(Paths::inData("help/ru/password.html"), "x");

    EXPECT_TRUE(Help::showTopic("password"));
    EXPECT_EQ(opened, Paths::inData("help/ru/password.html"));
    EXPECT_TRUE(Help::showTopic("password", "lost"));
    EXPECT_TRUE(opened.startsWith("file:///") && opened.endsWith("password.html#lost"));

    int boxes = 0;
    answerMessagesWith([&](const MessageBox& box) {
        boxes += box.text == MessageTexts::helpMissing();
        return Answer::Ok;
    });
    Help::showTopicOrTell(nullptr, "none");
    EXPECT_EQ(boxes, 1);
    answerMessagesWith({});

    Help::composeMail("a@b.org", "Hi & bye", "Яd");
    EXPECT_EQ(opened, "mailto:a%40b%2Eorg?subject=Hi%20%26%20bye&body=%D0%AFd");
    Help::openWith({});
    UiText::loadLanguage(Languages::english);
}

TEST(Look, QtSpeaksTheLanguageToo) {
    const auto fileName = [] { return QCoreApplication::translate("QFileDialog", "File &name:"); };
    UiText::loadLanguage(Languages::russian);
    applyLook();
    EXPECT_EQ(fileName(), "&Имя файла:");
    UiText::loadLanguage(Languages::english);
    applyLook();
    EXPECT_EQ(fileName(), "File &name:");
}

// --- drawing -------------------------------------------------------------------------------------

TEST(PreviewControl, FitsPicturesWithoutEnlarging) {
    PreviewControl preview;
    preview.create(nullptr, {0, 0, 324, 244});
    EXPECT_EQ(preview.fitRect(640, 480), QRect(2, 2, 320, 240));
    EXPECT_EQ(preview.fitRect(100, 50), QRect(112, 97, 100, 50));
    EXPECT_EQ(preview.fitRect(0, 50), QRect(112, 97, 100, 50));
    preview.widget()->resize(4, 4);
    EXPECT_EQ(preview.fitRect(640, 480), QRect(112, 97, 100, 50));
}

TEST(FontSpec, MeasuresCellsInPixels) {
    const FontSpec spec{
        .bold = true, .face = "DejaVu Sans", .size = 20, .unit = FontSpec::Unit::CellPixels};
    EXPECT_NEAR(QFontMetrics(spec.createFont()).height(), 20, 1);
    EXPECT_TRUE(spec.createFont().bold());
    EXPECT_EQ(FontSpec{}.createFont().family(), QApplication::font().family());
    EXPECT_GT(spec.measureText("wide").width(), spec.measureText("w").width());
}

}  // namespace
}  // namespace vardex

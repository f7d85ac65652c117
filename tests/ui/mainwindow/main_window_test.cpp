#include "ui/mainwindow/main_window.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QTest>

#include "app/app_context.h"
#include "runtime/paths.h"
#include "support/gallery.h"
#include "texts/language.h"
#include "ui/framework/look.h"
#include "ui/mainwindow/about_dialog.h"
#include "ui/mainwindow/brainrace_dialog.h"
#include "ui/mainwindow/mail_direct_dialog.h"

namespace vardex {
namespace {

TEST(MainWindowGallery, ItsDialogs) {
    applyLook();
    AboutDialog about;
    drawGallery("about", about);
    MailDirectDialog mail;
    drawGallery("mail-direct", mail);
    BrainraceDialog puzzle;
    drawGallery("puzzle", puzzle);
}

struct FakeTray : Tray {
    bool available = true, shown = false;
    bool isAvailable() const override { return available; }
    void show(const String&) override { shown = true; }
    void hide() override { shown = false; }
    bool isShown() const override { return shown; }
};

class MainWindowTest : public testing::Test {
protected:
    void SetUp() override {
        Paths::setData(folder_.path());
        UiText::loadLanguage(QStringLiteral("English"));
    }
    void TearDown() override {
        context_.stopServices();
        Paths::setData(previous_);
        UiText::loadLanguage(QStringLiteral("English"));
    }

    MainWindow& open(WindowTable windows = {}) {
        auto tray = std::make_unique<FakeTray>();
        tray_ = tray.get();
        auto owned = std::make_unique<MainWindow>(context_, std::move(windows), std::move(tray));
        MainWindow& window = *owned;
        context_.setUserInterface(std::move(owned));
        context_.load();
        context_.settings().interfaceSettings().setLanguage(QStringLiteral("English"));
        context_.startServices();
        EXPECT_TRUE(window.show({}));
        return window;
    }
    static void click(const MainWindow& window, const Name& element) {
        QTest::mouseClick(window.widget(), Qt::LeftButton, {},
                          window.findElement(element)->place().center());
    }

    const String previous_ = Paths::data();
    const QTemporaryDir folder_;
    AppContext context_{{}};
    FakeTray* tray_ = nullptr;
};

TEST_F(MainWindowTest, TakesUpLanguageAndSkinWhenTheSettingsAreAccepted) {
    WindowTable windows;
    windows.add(Commands::settings, [](const WindowTable::Request& request) {
        InterfaceSettings interface = request.context.settings().interfaceSettings();
        interface.setLanguage(QStringLiteral("Russian"));
        interface.setSkin(QStringLiteral("Wine"));
        EXPECT_TRUE(request.context.userInterface().isEditingSettings());
        return WindowTable::Outcome::Changed;
    });
    const MainWindow& window = open(std::move(windows));
    click(window, Commands::settings);
    EXPECT_EQ(UiText::language(), Language::Russian);
    EXPECT_EQ(window.widget()->grab().toImage().pixelColor(660, 20), QColor(0x2b, 0x1d, 0x24))
        << "the bar along the top";
}

TEST_F(MainWindowTest, IsNeverLostWhenItIsMinimised) {
    MainWindow& window = open();
    InterfaceSettings interface = context_.settings().interfaceSettings();
    interface.setMinimizeToTray(true);
    window.minimise();
    EXPECT_FALSE(window.isVisible());
    EXPECT_TRUE(tray_->shown);
    tray_->onDoubleClick();
    EXPECT_TRUE(window.isVisible());

    tray_->available = false;
    window.minimise();
    EXPECT_TRUE(window.widget()->isMinimized()) << "without a notification area";
}

TEST_F(MainWindowTest, ItsSizeButtonKeepsTheKeyboardFocus) {
    const MainWindow& window = open();
    const auto press = [&] { QTest::keyClick(window.widget(), Qt::Key_Space); };
    click(window, Commands::maximise);
    EXPECT_TRUE(window.isMaximised());
    EXPECT_TRUE(window.findElement(Commands::restore)->isFocused());
    press();
    EXPECT_FALSE(window.isMaximised());
    press();
    EXPECT_TRUE(window.isMaximised());
}

}  // namespace
}  // namespace vardex

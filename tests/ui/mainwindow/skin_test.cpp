#include <gtest/gtest.h>

#include <QPainter>
#include <QTest>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "ui/mainwindow/skinned_dialog.h"
#include "ui/mainwindow/skins.h"

namespace vardex {
namespace {

constexpr DialogTemplate kLayout{
    .id = 1, .width = 400, .height = 300, .controls = {}, .frame = DialogFrame::None};

/// A window that only notes which commands it got.
class SkinnedWindow : public SkinnedDialog {
public:
    SkinnedWindow() : SkinnedDialog(kLayout) { createModeless(); }
    StringList commands;

private:
    void onSkinCommand(const String& name) override { commands.append(name); }
};

QPoint centreOf(const SkinnedWindow& window, const Name& element) {
    return window.findElement(element)->place().center();
}

TEST(Skins, EveryShippedSkinIsWhole) {
    Skins skins;
    skins.rescan();
    ASSERT_TRUE(skins.has(Skins::defaultName()));
    EXPECT_EQ(skins.names().size(), 6);
    for (const String& name : skins.names()) {
        SkinnedWindow window;
        ASSERT_TRUE(loadSkin(window, skins.packagePath(name))) << name.toStdString();
        window.widget()->resize(window.skinDefaultSize());
        const QImage picture = window.widget()->grab().toImage();
        for (const Name& command :
             {Commands::settings, Commands::archive, Commands::about, Commands::help,
              Commands::previous, Commands::next, Commands::minimise, Commands::maximise,
              Commands::restore, Commands::close}) {
            const SkinElement* button = window.findElement(command);
            ASSERT_NE(button, nullptr) << String(command).toStdString();
            EXPECT_TRUE(QRect(QPoint(), window.size()).contains(button->place()));
        }
        if (const ByteString folder = qgetenv("VARDEX_PICTURES"); !folder.isEmpty())
            picture.save(String::fromUtf8(folder) + "/skin-" + name + ".png");
    }
}

TEST(Skins, ADamagedPackageChangesNothing) {
    Skins skins;
    skins.rescan();
    SkinnedWindow window;
    ASSERT_TRUE(loadSkin(window, skins.packagePath(Skins::defaultName())));
    const ByteString sound = FileTools::readFile(skins.packagePath("Mono"));
    const String damaged = Paths::inData("skins/Damaged.zip");
    for (const ByteString& bytes :
         {ByteString(), ByteString("no archive"), sound.left(sound.size() / 2)}) {
        FileTools::writeFile(damaged, bytes);
        EXPECT_FALSE(loadSkin(window, damaged));
        EXPECT_NE(window.findElement(Commands::settings), nullptr);
        skins.rescan();
        EXPECT_FALSE(skins.has("Damaged"));
    }
    FileTools::remove(damaged);
}

class SkinButtons : public testing::Test {
protected:
    void SetUp() override {
        Skins skins;
        skins.rescan();
        ASSERT_TRUE(loadSkin(window, skins.packagePath(Skins::defaultName())));
        window.widget()->resize(window.skinDefaultSize());
    }
    void move(QPoint point) { QTest::mouseMove(window.widget(), point); }
    void press(QPoint point) { QTest::mousePress(window.widget(), Qt::LeftButton, {}, point); }
    void release(QPoint point) { QTest::mouseRelease(window.widget(), Qt::LeftButton, {}, point); }

    SkinnedWindow window;
    const QPoint outside{700, 300};
};

TEST_F(SkinButtons, AClickIsAPressAndAReleaseInside) {
    const QPoint settings = centreOf(window, Commands::settings);
    move(settings), press(settings), release(settings);
    EXPECT_EQ(window.commands, StringList{Commands::settings});

    press(settings), move(outside), release(outside);
    press(settings), move(outside), move(settings), release(settings);
    EXPECT_EQ(window.commands.size(), 1);
    move(outside);
}

TEST_F(SkinButtons, WorkByKeyboardAlone) {
    const Name expected[] = {Commands::settings, Commands::archive, Commands::about, Commands::help,
                             Commands::previous};
    for (const Name& command : expected) {
        QTest::keyClick(window.widget(), Qt::Key_Tab);
        QTest::keyClick(window.widget(), Qt::Key_Space);
        EXPECT_EQ(window.commands.last(), command);
    }
    QTest::keyClick(window.widget(), Qt::Key_Backtab);
    QTest::keyClick(window.widget(), Qt::Key_Space);
    EXPECT_EQ(window.commands.last(), Commands::help);
}

TEST_F(SkinButtons, FollowTheWindowsSize) {
    const int fromRight = window.size().width() - window.findElement(Commands::close)->place().x();
    window.widget()->resize(1400, 900);
    EXPECT_EQ(window.size().width() - window.findElement(Commands::close)->place().x(), fromRight);
    window.widget()->resize(10, 10);
    EXPECT_EQ(window.size(), QSize(850, 480));
}

TEST_F(SkinButtons, EdgesResizeAndTheRestMoves) {
    const QRect before = window.widget()->geometry();
    const QPoint corner(before.width() - 3, before.height() - 3);
    press(corner), move(corner + QPoint(40, 30)), release(corner + QPoint(40, 30));
    EXPECT_EQ(window.size(), before.size() + QSize(40, 30));
    press(outside), move(outside + QPoint(25, 15)), release(outside);
    EXPECT_EQ(window.widget()->pos(), before.topLeft() + QPoint(25, 15));
}

TEST_F(SkinButtons, ADoubleClickOnTheCaptionMaximisesAndRestores) {
    const QRect before = window.widget()->geometry();
    const QPoint caption(700, 10);
    QTest::mouseDClick(window.widget(), Qt::LeftButton, {}, caption);
    EXPECT_TRUE(window.isMaximised());
    QTest::mouseDClick(window.widget(), Qt::LeftButton, {}, caption);
    EXPECT_EQ(window.widget()->geometry(), before);
    window.restoreRect();
    EXPECT_EQ(window.widget()->geometry(), before);
}

}  // namespace
}  // namespace vardex

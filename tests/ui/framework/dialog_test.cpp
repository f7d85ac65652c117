#include <gtest/gtest.h>

#include <QCloseEvent>
#include <QTest>
#include <QTimer>

#include "support/modal.h"
#include "support/wait_until.h"
#include "texts/common_texts.h"
#include "ui/framework/attended.h"
#include "ui/framework/custom_window.h"
#include "ui/framework/dialog_units.h"
#include "ui/framework/message_box.h"
#include "ui/framework/tab_control.h"
#include "ui/framework/timer_window.h"

namespace vardex {
namespace {

enum Id { OkButton = 20, Panel, NameEdit };

constexpr ControlTemplate controls[] = {
    {NameEdit, ControlKind::Edit, {10, 10, 80, 13}, {}, Style::None, Anchors::wide},
    {Panel, ControlKind::Custom, {10, 30, 80, 30}, {}, Style::None, Anchors::both},
    {OkButton,
     ControlKind::Button,
     {40, 70, 50, 14},
     CommonTexts::ok,
     Style::Default,
     Anchors::atCorner},
};
constexpr DialogTemplate layout{.id = 77,
                                .width = 100,
                                .height = 90,
                                .controls = controls,
                                .title = CommonTexts::help,
                                .frame = DialogFrame::Resizable};

/// Writes down the order in which the framework calls.
class Diary : public Dialog {
public:
    Diary() : Dialog(layout) {
        on(Msg::Clicked, OkButton, [this] {
            log += "click ";
            end(EndCodes::ok);
        });
    }
    String log;
    bool closes = false;

private:
    void beforeShow() override { log += "before "; }
    void applyTexts() override {
        Dialog::applyTexts();
        log += "texts ";
    }
    void initialise() override { log += "init "; }
    void onInitDialog() override { log += "dialog "; }
    void preHook(const Message& message) override {
        if (message.msg == Msg::Clicked) log += "hook ";
    }
    void closeChildren() override { log += "children "; }
    void onClose() override { log += "close "; }
    void afterClose() override {
        if (closes) end(4);
    }
};

TEST(Dialog, CallsItsStepsInOrderAndReturnsItsCode) {
    Diary dialog;
    for (int showing = 0; showing < 2; ++showing) {
        dialog.log.clear();
        whenModal(layout.id, [](QWidget& window) { click(window, OkButton); });
        EXPECT_EQ(dialog.showModal(), EndCodes::ok);
        EXPECT_EQ(dialog.log, "before texts init dialog hook click children ");
        EXPECT_FALSE(dialog.isValid());
    }
}

TEST(Dialog, CloseBoxLetsTheDialogDecide) {
    Diary dialog;
    whenModal(layout.id, [&](QWidget& window) {
        EXPECT_FALSE(window.close());
        EXPECT_TRUE(window.isVisible());
        QTest::keyClick(&window, Qt::Key_Escape);
        EXPECT_TRUE(window.isVisible());
        dialog.closes = true;
        window.close();
    });
    EXPECT_EQ(dialog.showModal(), 4);
}

TEST(Dialog, EnterPressesTheDefaultButton) {
    Diary dialog;
    whenModal(layout.id,
              [&](QWidget& w) { QTest::keyClick(&controlOf(w, NameEdit), Qt::Key_Return); });
    EXPECT_EQ(dialog.showModal(), EndCodes::ok);
}

TEST(Dialog, EndAllEndsNestedDialogsAsCancelled) {
    Diary outer, inner;
    int innerCode = 0;
    Answer answer{};
    whenModal(layout.id, [&](QWidget&) {
        whenModal(layout.id, [&](QWidget&) {
            whenModal(113, [](QWidget&) { Dialog::endAll(); });
            answer = showMessage(&inner, {.text = "Sure?", .buttons = MessageBox::Buttons::YesNo});
        });
        innerCode = inner.showModal(&outer);
    });
    EXPECT_EQ(outer.showModal(), EndCodes::cancel);
    EXPECT_EQ(innerCode, EndCodes::cancel);
    EXPECT_EQ(answer, Answer::No);
}

TEST(Dialog, CountsAsCancelledWhereNobodySeesIt) {
    setAttended(false);
    Diary dialog;
    EXPECT_EQ(dialog.showModal(), EndCodes::cancel);
    EXPECT_EQ(dialog.log, "");
    EXPECT_EQ(showMessage(nullptr, {.text = "Go on?", .buttons = MessageBox::Buttons::YesNo}),
              Answer::Yes);
    EXPECT_EQ(showMessage(nullptr, {.text = "Delete?",
                                    .buttons = MessageBox::Buttons::YesNo,
                                    .preferred = Answer::No}),
              Answer::No);
    setAttended(true);
}

TEST(Dialog, AnchorsFollowTheSizeAndTheTemplateIsTheSmallest) {
    Diary dialog;
    dialog.createModeless();
    QWidget& window = *dialog.widget();
    const QRect edit = controlOf(window, NameEdit).geometry(),
                ok = controlOf(window, OkButton).geometry();
    const QSize smallest = window.size();
    EXPECT_EQ(smallest.width(), DialogUnits(window.font()).x(layout.width));
    window.resize(smallest + QSize(100, 50));
    EXPECT_EQ(controlOf(window, NameEdit).geometry(), edit.adjusted(0, 0, 100, 0));
    EXPECT_EQ(controlOf(window, OkButton).geometry(), ok.translated(100, 50));
    window.resize(10, 10);
    EXPECT_EQ(window.size(), smallest);
    EXPECT_EQ(controlOf(window, OkButton).geometry(), ok);
}

TEST(Dialog, PositionIsRestoredWithoutTheSize) {
    Diary dialog;
    dialog.createModeless();
    const QSize size = dialog.size();
    dialog.restorePlacement("120,80,900,900");
    EXPECT_EQ(dialog.widget()->pos(), QPoint(120, 80));
    for (const char* useless : {"10,20,0,300", "10,20", "", "90000,20,90100,200"}) {
        dialog.restorePlacement(useless);
        EXPECT_EQ(dialog.widget()->pos(), QPoint(120, 80)) << useless;
    }
    EXPECT_EQ(dialog.size(), size);
    EXPECT_TRUE(dialog.placement().startsWith("120,80,"));
}

/// Asks its dialog, and hears the mouse.
class Board : public BufferedWindow {
public:
    using BufferedWindow::BufferedWindow;
    QPoint pressed;
    int redrawn = 0;
    void redraw() override {
        ++redrawn;
        buffer().fill(Qt::red);
    }
    bool onLButtonDown(QPoint at) override {
        pressed = at;
        return notifyParent(5, 70) == 42;
    }
};

class BoardDialog : public Dialog {
public:
    BoardDialog() : Dialog(layout) {
        on(Msg::Notify, Panel, [this](const Message& message) {
            notified = message;
            return 42;
        });
        on(timer, [this] {
            ++ticks;
            timer.stop();
        });
    }
    Board board{*this, Panel};
    TimerWindow timer{*this};
    Message notified{};
    int ticks = 0;
};

TEST(CustomWindow, DrawsIntoItsBufferAndAsksItsDialog) {
    BoardDialog dialog;
    dialog.createModeless();
    QWidget& panel = controlOf(*dialog.widget(), Panel);
    EXPECT_EQ(panel.grab().toImage().pixelColor(3, 3), QColor(Qt::red));
    QTest::mouseClick(&panel, Qt::LeftButton, {}, QPoint(5, 6));
    EXPECT_EQ(dialog.board.pressed, QPoint(5, 6));
    EXPECT_EQ(dialog.notified.code, 5);
    EXPECT_EQ(dialog.notified.arg, 70);
    EXPECT_EQ(dialog.notified.from, &dialog.board);

    const int before = dialog.board.redrawn;
    dialog.widget()->resize(dialog.size() + QSize(40, 40));
    EXPECT_GT(dialog.board.redrawn, before);
    EXPECT_EQ(panel.grab().toImage().pixelColor(panel.width() - 1, panel.height() - 1),
              QColor(Qt::red));
}

constexpr ControlTemplate tabs[] = {{OkButton, ControlKind::Tabs, {5, 5, 90, 80}}};
constexpr DialogTemplate tabLayout{.id = 78, .width = 100, .height = 90, .controls = tabs};

class TabDialog : public Dialog {
public:
    TabDialog() : Dialog(tabLayout) {}
    void initialise() override {
        tabs.addPage("Page", page);
        page.log += tabs.currentPage() == &page ? "shown " : "hidden ";
    }
    Diary page;
    SettingsTabControl tabs{*this, OkButton};
};

TEST(TabControl, MakesItsPagesAnewWithEachShowing) {
    Diary owner;
    owner.createModeless();
    TabDialog dialog;
    for (int showing = 0; showing < 2; ++showing) {
        dialog.page.log.clear();
        dialog.createModeless(&owner);
        EXPECT_EQ(dialog.page.log, "before texts init shown ");
        EXPECT_TRUE(dialog.page.isVisible());
        EXPECT_EQ(dialog.page.parentWindow(), &dialog);

        owner.log.clear();
        dialog.page.propagateLook();
        EXPECT_EQ(owner.log, "texts ") << "news of another language climb to the topmost window";
        dialog.end(EndCodes::cancel);
        EXPECT_FALSE(dialog.page.isValid());
    }
}

TEST(TimerWindow, TicksUntilStopped) {
    BoardDialog dialog;
    dialog.timer.start(1);
    EXPECT_TRUE(waitUntil([&] { return dialog.ticks == 1; }));
    EXPECT_FALSE(dialog.timer.isRunning());
    dialog.timer.start();
    EXPECT_EQ(dialog.timer.periodMs(), 1);
}

}  // namespace
}  // namespace vardex

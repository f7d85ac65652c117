#pragma once

#include <QTemporaryDir>
#include <functional>

#include "support/test_screen.h"

namespace vardex {

/// A desktop that nobody sees: a screen, a window manager with a notification area, a mouse and a
/// keyboard. DISPLAY points to it.
class TestDesktop {
public:
    explicit TestDesktop(QSize size = {1280, 900});
    ~TestDesktop();

    bool isThere() const { return isThere_; }
    const TestScreen& screen() const { return screen_; }

    /// Commands of xdotool, such as "mousemove 10 20 click 1"; what it answers.
    String use(const String& commands) const;
    /// Where the visible window with that title is, in Latin letters; empty when there is none.
    QRect window(const String& title) const;
    /// The same for a program's icon in the notification area.
    QRect icon(const String& program) const;
    /// The title of the window that hears the keyboard.
    String activeWindow() const { return use(u"getactivewindow getwindowname"_s); }
    QRect activePlace() const;
    /// How many windows of a program can be seen, menus and that icon among them.
    std::size_t windowCount(const String& program) const;

    void click(QPoint place, int button = 1) const;
    void doubleClick(QPoint place) const;
    /// Where the active window shows that text, as soon as it does; empty when it does not.
    QRect findText(const String& text) const;
    /// False when it is not there.
    bool clickText(const String& text) const;
    /// Presses the mouse and moves it step by step until the condition holds, then lets it go.
    /// False when it never did.
    bool dragUntil(QPoint from, QPoint to, const std::function<bool()>& condition) const;

private:
    String run(const StringList& arguments) const;
    std::vector<QRect> windows(const String& by, const String& pattern) const;

    TestScreen screen_;
    const QTemporaryDir home_;
    QProcess windowManager_;
    bool isThere_ = false;
};

}  // namespace vardex

#pragma once

#include <gtest/gtest.h>

#include "support/test_desktop.h"
#include "support/wait_until.h"
#include "texts/program_name.h"
#include "texts/text.h"

namespace vardex {

/// Somebody in front of the real program, on a desktop that nobody sees. What does not come fails
/// the test, which says what is there instead.
class DesktopUser {
public:
    explicit DesktopUser(QSize screen = {1366, 768}) : desktop_(screen) {}
    const TestDesktop& desktop() const { return desktop_; }

    void press(const String& keys, int times = 1) const {
        desktop_.use(u"key --delay 60"_s + (u' ' + keys).repeated(times));
    }
    void type(const String& text) const { desktop_.use(u"type --delay 40 "_s + text); }

    /// The window with that title hears the keyboard.
    bool appears(const String& title) const {
        const bool isThere = waitUntil([&] { return desktop_.activeWindow() == title; });
        EXPECT_TRUE(isThere) << title.toStdString() << " is not there, but "
                             << desktop_.activeWindow().toStdString();
        return isThere;
    }
    bool opens(const Text& title) const { return appears(windowCaption(title)); }

    /// In the window that is open.
    bool click(const String& text) const {
        const bool isThere = desktop_.clickText(text);
        EXPECT_TRUE(isThere) << text.toStdString() << " is not to be seen in "
                             << desktop_.activeWindow().toStdString();
        return isThere;
    }
    /// One after the other.
    bool click(std::initializer_list<String> texts) const {
        return std::ranges::all_of(texts, [this](const String& text) { return click(text); });
    }

protected:
    const TestDesktop desktop_;
};

}  // namespace vardex

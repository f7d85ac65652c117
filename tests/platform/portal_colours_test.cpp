#include "platform/linux/portal_colours.h"

#include <gtest/gtest.h>

#include "runtime/files.h"
#include "support/fake_wayland.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

constexpr Milliseconds kMoment(200);

TEST(PortalColours, FollowTheDesktop) {
    FakePortal portal(nullptr);
    portal.setDark(true);
    std::atomic<bool> isDark{false};
    const auto isLight = [&] { return !isDark; };
    const PortalColours colours([&](bool dark) { isDark = dark; },
                                [&](const String& name) { return portal.bus().connect(name); },
                                2 * kDeadline);
    EXPECT_TRUE(waitUntil([&] { return isDark.load(); }));
    portal.setDark(false);
    EXPECT_TRUE(waitUntil(isLight));
    portal.logOut();
    portal.setDark(true);
    portal.logIn();
    EXPECT_TRUE(waitUntil([&] { return isDark.load(); })) << "a new portal may know better";
    portal.logOut();
    EXPECT_FALSE(waitUntil(isLight, kMoment)) << "without a portal, nothing changes";
}

TEST(PortalColours, StartThePortalOnlyOnce) {
    const QTemporaryDir home;
    const String starts = home.filePath(u"starts"_s);
    FileTools::writeFile(
        home.filePath(u"dbus-1/services/portal.service"_s),
        "[D-BUS Service]\nName=org.freedesktop.portal.Desktop\nExec=/bin/sh -c 'echo >>" +
            toByteString(starts) + "; exit 1'\n");
    qputenv("XDG_DATA_HOME", toByteString(home.path()));
    FakePortal portal(nullptr);
    qunsetenv("XDG_DATA_HOME");
    portal.logOut();
    portal.setDark(true);
    std::atomic<bool> isDark{false};
    const PortalColours colours([&](bool dark) { isDark = dark; },
                                [&](const String& name) { return portal.bus().connect(name); },
                                Milliseconds(10));
    EXPECT_TRUE(waitUntil([&] { return FileTools::exists(starts); }));
    portal.logIn();
    EXPECT_TRUE(waitUntil([&] { return isDark.load(); }));
    portal.logOut();
    EXPECT_FALSE(waitUntil([&] { return FileTools::readFile(starts).size() > 1; }, kMoment))
        << "it must not outlive the desktop";
}

}  // namespace
}  // namespace vardex

#include "platform/linux/awake_desktop.h"

#include <gtest/gtest.h>

#include "support/fake_wayland.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

TEST(AwakeDesktop, IsAskedForAsLongAsNeededWheneverThereIsOne) {
    FakePortal portal(nullptr);
    const auto isAwake = [&] { return portal.isKeptAwake(); };
    const auto ask = [&](Milliseconds retry) {
        return std::make_unique<AwakeDesktop>(
            u"Watching"_s, [&](const String& name) { return portal.bus().connect(name); }, retry);
    };
    portal.logOut();
    auto wish = ask(2 * kDeadline);
    EXPECT_FALSE(waitUntil(isAwake, Milliseconds(200))) << "nobody has logged in";
    for (int day = 0; day < 2; ++day) {
        portal.logIn();
        EXPECT_TRUE(waitUntil(isAwake));
        portal.logOut();
    }
    portal.logIn();
    ASSERT_TRUE(waitUntil(isAwake));
    const std::int64_t begin = tickMs();
    wish.reset();
    EXPECT_LT(tickMs() - begin, 1000);
    EXPECT_TRUE(waitUntil([&] { return !isAwake(); }));

    portal.refusedWishes = 3;
    wish = ask(Milliseconds(10));
    EXPECT_TRUE(waitUntil(isAwake)) << "a desktop that is still starting may refuse it";
    EXPECT_EQ(portal.refusedWishes, 0);
}

TEST(AwakeDesktop, NothingWaitsForOneThatDoesNotAnswer) {
    struct Silent : QDBusVirtualObject {
        std::atomic<bool> isAsked{false};
        String introspect(const QString&) const override { return {}; }
        bool handleMessage(const QDBusMessage&, const QDBusConnection&) override {
            return isAsked = true;
        }
    } desktop;
    TestBus bus;
    bus.serve(u"org.freedesktop.portal.Desktop"_s, desktop, bus.connect());
    auto wish = std::make_unique<AwakeDesktop>(
        u"Watching"_s, [&](const String& name) { return bus.connect(name); });
    EXPECT_TRUE(waitUntil([&] { return desktop.isAsked.load(); }));
    const std::int64_t begin = tickMs();
    wish.reset();
    EXPECT_LT(tickMs() - begin, 1000);
}

}  // namespace
}  // namespace vardex

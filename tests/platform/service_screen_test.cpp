#include "platform/linux/service_screen.h"

#include <gtest/gtest.h>

#include <QDBusMessage>
#include <QDBusVariant>
#include <QDataStream>
#include <QSysInfo>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/test_bus.h"
#include "support/test_screen.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// Knows nothing but the environment of the user's desktop.
class ServiceManager : public QDBusVirtualObject {
public:
    void tell(const StringList& environment) {
        const std::lock_guard guard(mutex_);
        environment_ = environment;
    }
    String introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        const std::lock_guard guard(mutex_);
        return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(environment_))));
    }

private:
    std::mutex mutex_;
    StringList environment_;
};

constexpr char kRightKey[] = "0123456789abcdef";

/// A file with keys to every display, each for a name of this computer; an empty one is for all.
String writeKeys(const String& name, const std::vector<std::pair<ByteString, ByteString>>& keys) {
    ByteString file;
    QDataStream stream(&file, QIODevice::WriteOnly);
    for (const auto& [host, key] : keys) {
        constexpr quint16 kLocal = 256, kAll = 0xFFFF;
        stream << (host.isEmpty() ? kAll : kLocal);
        for (const ByteString& part : {host, ByteString(), ByteString("MIT-MAGIC-COOKIE-1"), key}) {
            stream << quint16(part.size());
            stream.writeRawData(part.constData(), static_cast<int>(part.size()));
        }
    }
    const String path = Paths::temporary() + u'/' + name;
    EXPECT_TRUE(FileTools::writeFile(path, file));
    return path;
}

TEST(ServiceScreen, IsSeenAsSoonAsTheUserHasLoggedIn) {
    for (const char* name : {"DISPLAY", "WAYLAND_DISPLAY"}) qunsetenv(name);
    ServiceManager manager;
    TestBus bus;
    bus.serve(u"org.freedesktop.systemd1"_s, manager, bus.connect());
    ServiceScreenGrabber grabber([&bus](const String& name) { return bus.connect(name); },
                                 Milliseconds(50));
    const std::shared_ptr<ScreenView> view = grabber.watch();
    EXPECT_FALSE(grabber.isThere());
    EXPECT_FALSE(view->grab({}));
    EXPECT_TRUE(view->isAway());
    const std::pair<ByteString, ByteString> old("earlier-name", "fedcba9876543210");
    for (const ByteString& host : {ByteString(), toByteString(QSysInfo::machineHostName())}) {
        const String right = writeKeys(u"right"_s, {{host, kRightKey}}),
                     keys = writeKeys(u"keys"_s, {old, {host, kRightKey}, old});
        qputenv("XAUTHORITY", toByteString(keys));
        const TestScreen screen({640, 480}, right);
        ASSERT_TRUE(screen.isThere());
        manager.tell({u"LANG=C"_s, u"DISPLAY="_s + qEnvironmentVariable("DISPLAY"),
                      u"XAUTHORITY="_s + keys});
        for (const char* name : {"DISPLAY", "XAUTHORITY"}) qunsetenv(name);
        EXPECT_TRUE(waitUntil([&] { return view->grab({}) != nullptr; }));
        EXPECT_FALSE(view->isAway());
        EXPECT_TRUE(grabber.isThere());
    }
    EXPECT_FALSE(view->grab({})) << "the user has logged out";
}

}  // namespace
}  // namespace vardex

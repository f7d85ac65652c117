#include <gtest/gtest.h>

#include <gst/gst.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <QDBusArgument>
#include <QDBusMessage>
#include <QDBusMetaType>
#include <QDBusObjectPath>
#include <QDBusUnixFileDescriptor>
#include <QDBusVariant>
#include <QDir>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <csignal>

#include "platform/linux/gst_objects.h"
#include "platform/linux/portal_screen.h"
#include "support/test_bus.h"
#include "support/wait_until.h"

namespace vardex {

/// A stream as the portal describes it.
struct ShownStream {
    unsigned node = 0;
    QVariantMap properties{};
};
QDBusArgument& operator<<(QDBusArgument& out, const ShownStream& stream) {
    out.beginStructure();
    out << stream.node << stream.properties;
    out.endStructure();
    return out;
}
const QDBusArgument& operator>>(const QDBusArgument& in, ShownStream& stream) {
    in.beginStructure();
    in >> stream.node >> stream.properties;
    in.endStructure();
    return in;
}

namespace {

/// A process that goes with the test.
struct Helper : QProcess {
    Helper(const String& program, const StringList& arguments, const String& folder) {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"XDG_RUNTIME_DIR"_s, folder);
        environment.insert(u"PIPEWIRE_RUNTIME_DIR"_s, folder);
        environment.remove(u"DISPLAY"_s);
        setProcessEnvironment(environment);
        setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        start(program, arguments);
    }
    ~Helper() override {
        kill();
        waitForFinished();
    }
};

/// PipeWire with a red screen.
class RedScreen {
public:
    RedScreen() : pipewire_(u"pipewire"_s, {}, folder_.path()) {
        waitUntil([this] { return QFile::exists(socket()); });
        const int fd = connect();
        pipeline_ = Gst::launch(
            "videotestsrc is-live=true pattern=red ! "
            "video/x-raw,format=BGRx,width=320,height=240,framerate=10/1 ! "
            "pipewiresink mode=provide fd=" +
            std::to_string(fd));
        if (pipeline_) gst_element_set_state(pipeline_.get(), GST_STATE_PLAYING);
        waitUntil([this] { return (node_ = findNode()) != 0; });
    }
    ~RedScreen() {
        if (pipeline_) gst_element_set_state(pipeline_.get(), GST_STATE_NULL);
    }

    unsigned node() const { return node_; }
    int connect() const {
        const int fd = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        qstrncpy(address.sun_path, toByteString(socket()), sizeof address.sun_path);
        if (::connect(fd, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0) return -1;
        return fd;
    }
    /// What the desktop's session manager does as soon as somebody wants to see a stream.
    bool link() const {
        const StringList outputs = tell(u"pw-link"_s, {u"-o"_s}),
                         inputs = tell(u"pw-link"_s, {u"-i"_s});
        if (outputs.isEmpty() || inputs.isEmpty()) return false;
        Helper link(u"pw-link"_s, {outputs[0], inputs[0]}, folder_.path());
        return link.waitForFinished() && link.exitCode() == 0;
    }

private:
    String socket() const { return folder_.filePath(u"pipewire-0"_s); }
    StringList tell(const String& program, const StringList& arguments) const {
        Helper helper(program, arguments, folder_.path());
        helper.waitForFinished();
        return splitString(toString(helper.readAll()), u"\n"_s, {.skipEmpty = true});
    }
    unsigned findNode() const {
        const String all = tell(u"pw-cli"_s, {u"ls"_s, u"Node"_s}).join(u' ');
        const auto found =
            QRegularExpression(u"id (\\d+),(?:(?!id \\d+,).)*Stream/Output/Video"_s).match(all);
        return found.captured(1).toUInt();
    }

    const QTemporaryDir folder_;
    Helper pipewire_;
    Gst::Object<GstElement> pipeline_;
    unsigned node_ = 0;
};

/// The desktop's portal, with somebody who says yes or no.
class FakePortal : public QDBusVirtualObject {
public:
    explicit FakePortal(const RedScreen* screen) : screen_(screen) {
        qDBusRegisterMetaType<ShownStream>();
        qDBusRegisterMetaType<QList<ShownStream>>();
        test_.serve(u"org.freedesktop.portal.Desktop"_s, *this, bus_);
    }

    PortalScreenGrabber grabber() const {
        return PortalScreenGrabber([this](const String& name) { return test_.connect(name); });
    }
    std::atomic<int> questions{0};
    std::atomic<bool> saysYes{true};
    /// By a button of the desktop.
    void endShowing() {
        bus_.send(QDBusMessage::createSignal(u"/session"_s, u"org.freedesktop.portal.Session"_s,
                                             u"Closed"_s));
    }

    String introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override {
        const String what = call.member();
        const QVariantList given = call.arguments();
        if (what == u"Get"_s)
            return bus.send(call.createReply(QVariant::fromValue(QDBusVariant(1U))));
        if (what == u"OpenPipeWireRemote"_s)
            return bus.send(
                call.createReply(QVariant::fromValue(QDBusUnixFileDescriptor(screen_->connect()))));
        const auto options = qdbus_cast<QVariantMap>(given.last());
        const String request = u"/request/"_s + options[u"handle_token"_s].toString();
        bus.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));

        unsigned code = 0;
        QVariantMap results;
        if (what == u"CreateSession"_s) results[u"session_handle"_s] = u"/session"_s;
        if (what == u"SelectSources"_s)
            isAllowed_ = options[u"restore_token"_s].toString() == u"allowed"_s;
        if (what == u"Start"_s) {
            if (!isAllowed_) ++questions;
            code = saysYes ? 0 : 1;
            results = {{u"restore_token"_s, u"allowed"_s}};
            if (screen_)
                results[u"streams"_s] = QVariant::fromValue(QList<ShownStream>{{screen_->node()}});
        }
        QDBusMessage response =
            QDBusMessage::createSignal(request, u"org.freedesktop.portal.Request"_s, u"Response"_s);
        response.setArguments({code, results});
        return bus_.send(response);
    }

private:
    const RedScreen* const screen_;
    bool isAllowed_ = false;
    TestBus test_;
    QDBusConnection bus_ = test_.connect();
};

TEST(PortalScreen, ShowsTheScreenAndAsksOnlyOnce) {
    const RedScreen screen;
    ASSERT_NE(screen.node(), 0U) << "PipeWire does not start";
    FakePortal portal(&screen);
    PortalScreenGrabber grabber = portal.grabber();
    EXPECT_TRUE(grabber.isThere());
    EXPECT_EQ(portal.questions, 0) << "nobody is asked by a search for devices";
    for (int start = 0; start < 2; ++start) {
        const std::shared_ptr<ScreenView> view = grabber.watch();
        EXPECT_EQ(view, grabber.watch());
        ASSERT_TRUE(waitUntil([&] { return screen.link(); }));
        const PicturePtr picture = view->grab({});
        ASSERT_TRUE(picture);
        EXPECT_EQ(picture->image().size(), QSize(320, 240));
        EXPECT_EQ(QColor(picture->image().pixel(9, 9)), Qt::red);
        EXPECT_EQ(portal.questions, 1) << "the permission is remembered";
        if (start == 0) continue;
        portal.endShowing();
        EXPECT_TRUE(waitUntil([&] { return view->isRefused(); }))
            << "it does not come back by itself";
        EXPECT_FALSE(view->grab({}));
    }
}

TEST(PortalScreen, ANoIsHeardAndNobodyIsAskedAgain) {
    FakePortal portal(nullptr);
    portal.saysYes = false;
    PortalScreenGrabber grabber = portal.grabber();
    const std::shared_ptr<ScreenView> view = grabber.watch();
    EXPECT_FALSE(view->grab({}));
    EXPECT_TRUE(view->isRefused());
    EXPECT_EQ(portal.questions, 1);
}

}  // namespace
}  // namespace vardex

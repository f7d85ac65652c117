#include "app/camera_search.h"

#include <gtest/gtest.h>

#include "app/app_context.h"
#include "app/first_start.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "settings/web_settings.h"
#include "support/loopback_camera.h"
#include "support/quiet_user.h"
#include "support/scripted_peer.h"
#include "support/test_certificates.h"
#include "support/wait_until.h"
#include "texts/program_name.h"
#include "webserver/web_server.h"

namespace vardex {
namespace {

TEST(CameraSearch, ShowsWhatItHasFoundAndStopsAtOnce) {
    const LoopbackCamera camera({.host = 3});
    auto silent =
        std::make_unique<ScriptedPeer>(std::vector<ScriptedPeer::Script>{{hold()}},
                                       LoopbackServer::Options{.port = camera.port(), .host = 2});
    const String table = Paths::inData(u"tables/probes.xml"_s);
    FileTools::writeFile(table,
                         toByteString(u"<CameraProbes><Probe name='No address'/>"
                                      u"<Probe name='Yard' template='http://{HOST}:%1/stream'/>"
                                      u"</CameraProbes>"_s.arg(camera.port())));
    std::vector<FoundCamera> setUp;
    CameraSearch search([&](const std::vector<FoundCamera>& found) { setUp = found; },
                        u"127.0.0.0/29"_s);
    const auto found = [&] { return search.state().cameras.size() == 1; };
    EXPECT_FALSE(search.state().isRunning || found());

    search.start(CameraSearch::Then::SetUp);
    EXPECT_TRUE(waitUntil(found)) << "before the silent one has had its time";
    EXPECT_TRUE(search.state().isRunning);
    EXPECT_LT(search.state().percent, 100);
    const std::int64_t begin = tickMs();
    search.stop();
    EXPECT_LT(tickMs() - begin, 1000);
    EXPECT_TRUE(found());

    silent.reset();
    search.start(CameraSearch::Then::SetUp);
    EXPECT_TRUE(waitUntil([&] { return !setUp.empty(); }));
    EXPECT_EQ(setUp.at(0).label(), u"Yard (127.0.0.3)"_s);
    EXPECT_EQ(setUp.at(0).url(), camera.streamUrl());
    FileTools::remove(table);
}

/// Its first camera, which may have taken the place of the screen.
TEST(FindPictures, FindsAnotherComputerWithVardex) {
    const LoopbackCamera camera;
    ByteString table = "<CameraProbes>";  // without the places that only keep the test waiting
    for (const FoundCamera& probe : commonCameras())
        if (probe.name == programName)
            table += toByteString(
                u"<Probe name='%1' template='%2'/>"_s.arg(probe.name, probe.urlTemplate));
    for (const bool hadScreen : {false, true}) {
        Paths::setData(Paths::inData(u"another"_s));
        FileTools::writeFile(Paths::inData(u"tables/probes.xml"_s), table + "</CameraProbes>");
        AppContext context({});
        context.setUserInterface(std::make_unique<QuietUser>());
        context.load();
        context.start();
        SettingsDocument& settings = context.settings();
        if (hadScreen) FirstStart::addSource(settings, {.hasScreen = true});
        SourceSettings source = settings.makeSource(SourceKinds::network);
        source.setAddress(camera.streamUrl());
        settings.addSource(source);
        WebServerSettings server = settings.webServerSettings();
        server.setEnabled(true);
        server.setLogin(u"me"_s);
        server.setPassword(u"secret"_s);
        context.applyUserChanges(AppContext::Save::No);
        const String host = u"127.0.0.1:%1/"_s.arg(context.webServer().boundPort());
        EXPECT_TRUE(findPictures(Url(u"http://"_s + host), {}).isLogInRefused);
        EXPECT_TRUE(waitUntil([&] {
            return !findPictures(Url(u"http://me:secret@"_s + host), {}).url.isEmpty();
        })) << hadScreen;
        context.stop();
    }
}

TEST(FindPictures, TriesHttpsIfNothingAnswers) {
    const auto [certificate, key] = TestCertificates().issue(u"camera"_s);
    const LoopbackCamera camera({.certificate = certificate, .key = key, .isPictureAtRoot = true});
    const String host = u"://127.0.0.1:%1/"_s.arg(camera.port());
    EXPECT_EQ(findPictures(Url(u"http"_s + host), {}).url, u"https"_s + host);
}

TEST(FindPictures, TwoWrongPasswordsLockNoAccountWithSeveralPorts) {
    const LoopbackCamera::Options options{.user = u"cam"_s, .password = u"right"_s, .host = 4};
    const LoopbackCamera ports[] = {LoopbackCamera(options), LoopbackCamera(options),
                                    LoopbackCamera(options)};
    String probes;
    for (const LoopbackCamera& port : ports)
        for (const String& path : {u"stream"_s, u"picture.jpg"_s})
            probes += u"<Probe name='Camera' template='http://{HOST}:%1/%2'/>"_s.arg(
                String::number(port.port()), path);
    const String table = Paths::inData(u"tables/probes.xml"_s);
    FileTools::writeFile(table, toByteString(u"<CameraProbes>"_s + probes + u"</CameraProbes>"_s));
    for (const String& password : {u"wrong"_s, u"mistyped"_s})
        EXPECT_TRUE(
            findPictures(Url(u"http://cam:%1@127.0.0.4/"_s.arg(password)), {}).isLogInRefused);
    int refused = 0;
    for (const LoopbackCamera& port : ports) refused += port.refusedLogins();
    EXPECT_LT(refused, 5);
    EXPECT_FALSE(findPictures(Url(u"http://cam:right@127.0.0.4/"_s), {}).url.isEmpty());
    FileTools::remove(table);
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include <QFile>

#include "capture/plugin_manager.h"
#include "frame/picture_files.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "source_tests.h"
#include "support/loopback_camera.h"
#include "support/test_screen.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// Everything real: the system's own devices, a screen, a scanner, a plug-in, cameras on loopback.
class EveryKind : public testing::Test {
protected:
    EveryKind() {
        qputenv("VARDEX_TEST_CAMERA", "board");
        useTestScanner();
        SourceContext context;
        context.devices = makeCaptureBackend();
        context.sound = soundCapture();
        context.screen = makeScreenGrabber();
        context.stillDevices = makeStillDevices();
        context.plugins = std::make_shared<PluginManager>();
        const String folder = Paths::temporary() + u"/plugins"_s;
        FileTools::copy(String::fromUtf8(VARDEX_TEST_PLUGIN), folder + u"/flag.so"_s);
        // Some users' files may be written by their group, too, and then it is not loaded.
        for (const String& path : {folder, folder + u"/flag.so"_s})
            QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        context.plugins->start(folder);
        test.emplace(std::move(context));
    }

    String pictureFile() const {
        const String path = Paths::temporary() + u"/shown.png"_s;
        const auto view = context().screen->watch();
        PicturePtr shown;
        EXPECT_TRUE(waitUntil([&] { return (shown = view->grab({})) != nullptr; }));
        savePictureFile(shown->image(), path, 75);
        return path;
    }
    const SourceContext& context() const { return test->context; }

    TestScreen screen;
    LoopbackCamera camera;
    std::optional<SourceTest> test;
};

bool isLike(QRgb seen, const QColor& colour) {
    return std::abs(qRed(seen) - colour.red()) + std::abs(qGreen(seen) - colour.green()) +
               std::abs(qBlue(seen) - colour.blue()) <
           60;
}

TEST_F(EveryKind, ShowsTheRightPictureTheRightSideUp) {
    const QColor secondInput(0xC0, 0x60, 0x20);
    const String scanner = context().stillDevices->names().value(0);
    struct Case {
        Name kind;
        String address, urls;
        QColor upperLeft = Qt::red, lowerRight = Qt::blue;
    };
    const Case cases[] = {
        {SourceKinds::device, u"Test camera"_s, {}, Qt::black, Qt::black},
        {SourceKinds::deviceInput, u"Test board (1)"_s, {}, secondInput, secondInput},
        {SourceKinds::deviceLegacy, {}, {}, Qt::black, Qt::black},
        {SourceKinds::deviceStill, scanner, {}, Qt::black, Qt::black},
        {SourceKinds::file, pictureFile(), {}},
        {SourceKinds::network, camera.streamUrl(), {}},
        {SourceKinds::networkFound, {}, camera.streamUrl()},
        {SourceKinds::networkModel, {}, camera.pictureUrl()},
        {SourceKinds::networkRotation, {}, camera.pictureUrl() + u'\n' + camera.pictureUrl()},
        {SourceKinds::plugin, u"Flag"_s, {}},
        {SourceKinds::screen, {}, {}},
    };
    static_assert(std::size(cases) == std::size(SourceKinds::all), "a kind of source is missing");
    std::uint32_t id = 0;
    for (const Case& each : cases) {
        SCOPED_TRACE(toByteString(each.kind).toStdString());
        SourceSettings element = sourceElement(each.kind, each.address, ++id);
        element.setUrls(each.urls);
        const DateTime begin = DateTime::now();
        const std::size_t before = test->processors->pictures().size();
        ASSERT_TRUE(test->add(element));
        ASSERT_TRUE(test->processors->waitForPictures(before + 1));
        const VideoFrame frame = test->processors->pictures().back();
        const QImage image = frame.image();
        ASSERT_FALSE(image.isNull());
        EXPECT_TRUE(isLike(image.pixel(2, 2), each.upperLeft));
        EXPECT_TRUE(isLike(image.pixel(image.width() - 3, image.height() - 3), each.lowerRight));
        EXPECT_EQ(frame.sourceName, element.name());
        EXPECT_GE(frame.captureTime, begin);
        test->sources->remove(id);
    }
}

}  // namespace
}  // namespace vardex

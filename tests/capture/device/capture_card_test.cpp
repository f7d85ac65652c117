#include <gtest/gtest.h>

#include <QProcess>
#include <map>

#include "capture/device/device_source.h"
#include "capture/source_tests.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {
namespace {

/// Runs this test in a process of its own that sees a capture card with three cameras and a tuner,
/// and two webcams whose USB connection has room for one large picture and one small one.
bool runWithDevices() {
    const String folder = Paths::temporary() + u"/devices"_s;
    const char* devices[] = {"card=Grabber luma=60 sizes=0 inputs=4", "card=Left", "card=Right"};
    for (int i = 0; i < 3; ++i) {
        const String node = u"video"_s + String::number(i);
        FileTools::writeFile(folder + u"/sys/class/video4linux/"_s + node + u"/name"_s, devices[i]);
        FileTools::writeFile(folder + u"/dev/"_s + node, devices[i]);
    }
    FileTools::writeFile(folder + u"/room"_s, ByteString::number(1280 * 720 + 640 * 480));
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"LD_PRELOAD"_s, String::fromUtf8(VARDEX_VIDEO_STAND_IN));
    environment.insert(u"VIDEO_STAND_IN"_s, folder);
    for (const String& name : {u"GTEST_TOTAL_SHARDS"_s, u"GTEST_SHARD_INDEX"_s})
        environment.remove(name);
    QProcess process;
    process.setProcessEnvironment(environment);
    process.setProcessChannelMode(QProcess::ForwardedChannels);
    const char* test = testing::UnitTest::GetInstance()->current_test_info()->name();
    process.start(Paths::program(),
                  {u"--gtest_filter=*."_s + String::fromUtf8(test), u"--gtest_brief=1"_s});
    // Each wait in that process has the same deadline.
    return process.waitForFinished(static_cast<int>(4 * kDeadline.count())) &&
           process.exitCode() == 0;
}

SourceContext contextWithDevices() {
    SourceContext context;
    context.devices = makeCaptureBackend();
    return context;
}

TEST(CaptureCard, OffersSizesAndChangesTheTvStandardWhilePicturesFlow) {
    if (!qEnvironmentVariableIsSet("VIDEO_STAND_IN")) {
        EXPECT_TRUE(runWithDevices());
        return;
    }
    SourceTest test(contextWithDevices());
    const auto source = test.add(sourceElement(SourceKinds::device, u"Grabber"_s));
    const auto height = [&] { return test.processors->last().image().height(); };
    ASSERT_TRUE(waitUntil([&] { return height() == 576; })) << "PAL";
    EXPECT_TRUE(source->formatDescriptions().first().contains(u"720 × 576"_s));
    EXPECT_TRUE(source->hasInputChoice());

    const auto standard = [&] {
        std::vector<DeviceControls::PanelControl> controls;
        waitUntil([&] {  // a busy computer may not answer in time
            controls = source->panel(DevicePanel::Inputs);
            return !controls.empty();
        });
        return controls.at(controls.size() - 1);
    };
    ASSERT_EQ(standard().choices, (StringList{u"PAL"_s, u"NTSC"_s}));
    EXPECT_TRUE(source->setPanelControl(DevicePanel::Inputs, standard().id, 1));
    EXPECT_EQ(standard().value, 1);
    EXPECT_TRUE(waitUntil([&] { return height() == 480; })) << "NTSC";

    // Each of two sources sees its own camera, though the card has to stop for every change.
    test.sources->clear();
    test.add(sourceElement(SourceKinds::deviceInput, u"Grabber (0)"_s, 2));
    test.add(sourceElement(SourceKinds::deviceInput, u"Grabber (2)"_s, 3));
    std::map<std::uint32_t, int> seen;
    EXPECT_TRUE(waitUntil([&] {
        seen.clear();
        for (const SeenFrame& frame : test.processors->pictures())
            ++seen[frame.processors[0] / 100];
        return seen[2] > 1 && seen[3] > 1;
    }));
    for (const SeenFrame& frame : test.processors->pictures()) {
        const auto source = frame.processors[0] / 100;
        if (source == 1) continue;
        EXPECT_EQ(qGray(frame.image().pixel(360, 240)) > 100, source == 3);
    }
}

TEST(CaptureCard, IsOpenedWithTheStoredSettingsAndKeepsWhatIsTriedOut) {
    if (!qEnvironmentVariableIsSet("VIDEO_STAND_IN")) {
        EXPECT_TRUE(runWithDevices());
        return;
    }
    SourceTest test(contextWithDevices());
    SourceSettings element = sourceElement(SourceKinds::device, u"Grabber"_s);
    element.setAttribute(Keys::inputState, u"1=0;2=1;"_s);
    const auto source = test.add(element);
    const auto shows = [&](int input, int height) {
        return waitUntil([&] {
            const QImage image = test.processors->last().image();
            const int grey = 51 + 47 * input;  // each input is brighter than the one before
            return image.size() == QSize(720, height) &&
                   std::abs(qGray(image.pixel(360, 240)) - grey) < 20;
        });
    };
    ASSERT_TRUE(shows(0, 480)) << "the card begins with PAL, the settings say NTSC";
    EXPECT_FALSE(source->hasTvTuner());

    const auto choose = [&](std::size_t control, int value) {
        const auto controls = source->panel(DevicePanel::Inputs);
        ASSERT_EQ(controls.size(), 2U);
        EXPECT_TRUE(source->setPanelControl(DevicePanel::Inputs, controls[control].id, value));
    };
    choose(0, 2);
    EXPECT_TRUE(shows(2, 480));
    choose(1, 0);
    EXPECT_TRUE(shows(2, 576)) << "the other choice remains";
    choose(0, 3);
    EXPECT_TRUE(shows(3, 576));
    // The card closes for a moment after each choice, perhaps only now.
    EXPECT_TRUE(waitUntil([&] { return source->hasTvTuner(); }));

    element.setOn(false);
    source->setSettings(element, false);
    ASSERT_TRUE(waitUntil([&] { return test.processors->isStopped(); }));
    element.setOn(true);
    source->setSettings(element, false);
    EXPECT_TRUE(shows(0, 480)) << "none of it was stored";
}

TEST(SharedUsb, ASmallerPictureGrowsWhenTheOtherCameraIsOff) {
    if (!qEnvironmentVariableIsSet("VIDEO_STAND_IN")) {
        EXPECT_TRUE(runWithDevices());
        return;
    }
    SourceTest test(contextWithDevices());
    SourceSettings left = sourceElement(SourceKinds::device, u"Left"_s, 1);
    const auto source = test.add(left);
    const auto shows = [&](std::uint32_t id, int width) {
        return waitUntil([&] {
            const SeenFrame last = test.processors->last();
            return last.processors == Ids{id * 100} && last.image().width() == width;
        });
    };
    ASSERT_TRUE(shows(1, 1280));
    test.add(sourceElement(SourceKinds::device, u"Right"_s, 2));
    ASSERT_TRUE(shows(2, 640));
    left.setOn(false);
    source->setSettings(left, false);
    EXPECT_TRUE(shows(2, 1280));
}

}  // namespace
}  // namespace vardex

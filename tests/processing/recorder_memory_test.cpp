#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "processing/processor_registry.h"
#include "processing/recording.h"
#include "support/beeping_microphone.h"
#include "support/disk_idle.h"
#include "support/loopback_camera.h"
#include "support/used_memory.h"

namespace vardex {
namespace {

/// Records every frame that fires.
struct Recorder : FrameDestinations {
    Recording& recording;
    explicit Recorder(Recording& target) : recording(target) {}
    void deliver(const Addressed&, const VideoFrame& frame) override {
        recording.addPicture(frame.image(), frame.tickCount);
    }
    void stopped(const Ids&) override {}
};

TEST(ThoroughMeasurement, DoesNotGrowWithTheRecording) {
    constexpr int kFrames = 20'000, kSettled = 2'000;
    const QTemporaryDir folder;
    const LoopbackCamera camera;
    const std::vector<ByteString>& pictures = camera.pictures(LoopbackCamera::Scene::Moving);
    std::int64_t now = 0;
    BeepingMicrophone microphone;
    microphone.clock = [&now] { return now; };
    DiskQueue disk;
    const auto recording =
        Recording::begin({disk, folder.filePath(u"video.ogv"_s)},
                         {.framesPerSecond = 25, .soundSource = u"Microphone"_s}, &microphone,
                         Picture::fromJpeg(pictures[0])->image(), now);
    ASSERT_TRUE(recording);

    Recorder recorder(*recording);
    ProcessorRegistry processors(recorder);
    ProcessorSettings detector;
    detector.ensureDefault();
    detector.setId(1);
    detector.setKind(ProcessorKinds::motion);
    detector.setOn(true);
    auto zone = ensureChildOf<ZoneSettings>(detector);
    zone.setName(u"All"_s);
    zone.setOn(true);
    zone.setRect({0, 0, 320, 240});
    zone.setThreshold(20);
    zone.setDestinationIds({1});
    processors.addFromSettings(detector);

    double settled = 0;
    for (int i = 0; i < kFrames; ++i) {
        now += 40;
        VideoFrame frame;
        frame.picture = Picture::fromJpeg(pictures[static_cast<std::size_t>(i) % pictures.size()]);
        frame.tickCount = now;
        frame.framesPerSecond = 25;
        processors.deliver({1}, frame);
        ASSERT_TRUE(recording->advance(now));
        waitForDisk(disk);
        if (i == kSettled) settled = usedMegabytes();
    }
    EXPECT_LE(usedMegabytes(), settled * 1.05);
    EXPECT_TRUE(recording->finish(now));
}

}  // namespace
}  // namespace vardex

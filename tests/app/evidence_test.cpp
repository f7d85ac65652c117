// From the camera to the evidence on the disk, with every part of the program that lies between.

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "actions/action_registry.h"
#include "app/live_model.h"
#include "archive/archive_listing.h"
#include "capture/source_registry.h"
#include "processing/processor_registry.h"
#include "support/beeping_microphone.h"
#include "support/loopback_camera.h"
#include "support/played_file.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

constexpr std::uint32_t kPathVideo = 11, kPathPictures = 12, kBesideVideo = 13;

/// Remembers what the zones told a destination, and when.
class WatchedActions : public ActionRegistry {
public:
    using ActionRegistry::ActionRegistry;
    void deliver(const VideoFrame& frame) override {
        const MotionEvent event = frame.eventFor(kPathVideo);
        if (event.started) begin = frame.tickCount;
        if (event.started) time = event.time;
        if (event.ended) end = frame.tickCount;
        ActionRegistry::deliver(frame);
    }
    std::atomic<std::int64_t> begin{0}, end{0};
    DateTime time;
};

ActionSettings makeAction(std::uint32_t id, const Name& kind, const char* name) {
    ActionSettings action;
    action.ensureDefault();
    action.setId(id);
    action.setKind(kind);
    action.setName(String::fromUtf8(name));
    action.setOn(true);
    action.setInterval(500);
    action.setFrameRate(25);
    action.setSoundSource(u"Microphone"_s);
    return action;
}

ZoneSettings makeZone(const char* name, const RectText& rect,
                      const std::vector<std::uint32_t>& targets) {
    ZoneSettings zone;
    zone.ensureDefault();
    zone.setName(String::fromUtf8(name));
    zone.setOn(true);
    zone.setRect(rect);
    zone.setThreshold(20);
    zone.setHold(1);
    zone.setTargets(targets);
    return zone;
}

ModelSettings makeModel(const LoopbackCamera& camera) {
    ModelSettings model;
    model.ensureDefault();
    auto source = ensureChildOf<SourceSettings>(model);
    source.setId(1);
    source.setKind(SourceKinds::network);
    source.setName(u"Yard"_s);
    source.setOn(true);
    source.setAddress(camera.streamUrl());
    source.setCaptureInterval(40);
    auto detector = ensureChildOf<ProcessorSettings>(source);
    detector.setId(2);
    detector.setKind(ProcessorKinds::motion);
    detector.setOn(true);
    for (const SettingsNode& child : std::initializer_list<SettingsNode>{
             makeAction(kPathVideo, ActionKinds::video, "Film"),
             makeAction(kPathPictures, ActionKinds::showWindow, "Pictures"),
             makeAction(kBesideVideo, ActionKinds::video, "Wall film"),
             // The object goes round in the first zone and never comes near the second.
             makeZone("Path", {32, 16, 288, 224}, {kPathVideo, kPathPictures}),
             makeZone("Wall", {288, 48, 320, 192}, {kBesideVideo})})
        detector.appendChild(child);
    return model;
}

TEST(Evidence, AMotionLiesInTheArchiveUnderItsTimeAndPlays) {
    const QTemporaryDir folder;
    ArchivePaths::setRoot(folder.path());
    BeepingMicrophone microphone;
    ActionContext context;
    context.sound = &microphone;
    WatchedActions actions(context);
    const auto processors = std::make_shared<ProcessorRegistry>(actions);
    SourceContext sourceContext;
    sourceContext.processors = processors;
    SourceRegistry sources(sourceContext);
    LiveModel model(sources, *processors, actions);

    LoopbackCamera camera({.picturesPerSecond = 25});
    camera.setScene(LoopbackCamera::Scene::Still);
    model.applySettings(makeModel(camera));
    ASSERT_TRUE(camera.waitForPictures(20));
    EXPECT_EQ(actions.begin, 0) << "nothing moves yet";

    camera.setScene(LoopbackCamera::Scene::Moving);
    ASSERT_TRUE(waitUntil([&] { return actions.begin > 0; }));
    ASSERT_TRUE(waitUntil([&] { return tickMs() > actions.begin + 6000; }));
    camera.setScene(LoopbackCamera::Scene::Still);
    ASSERT_TRUE(waitUntil([&] { return actions.end > 0; }));
    model.clear();

    const String date = ArchivePaths::dateTimeTextToPath(actions.time.format());
    int films = 0, pictures = 0;
    for (const FileEntry& entry : FolderScanner::scanTree(folder.path())) {
        const String name = entry.fullPath().mid(folder.path().size() + 1);
        if (name.startsWith(u"motion/Yard/photo/Path/Pictures/"_s + date)) {
            ++pictures;
            continue;
        }
        ASSERT_TRUE(name.startsWith(u"motion/Yard/video/"_s + date)) << qPrintable(name);
        ++films;
        const PlayedFile film = playFile(entry.fullPath());
        EXPECT_EQ(film.error, String());
        const double seconds = static_cast<double>(actions.end - actions.begin) / 1000;
        EXPECT_NEAR(film.durationSeconds, seconds, seconds * 0.02);
        EXPECT_NEAR(film.soundSeconds, seconds, seconds * 0.05);
    }
    EXPECT_EQ(films, 1);
    EXPECT_GE(pictures, 10);
    ArchivePaths::setRoot({});
}

}  // namespace
}  // namespace vardex

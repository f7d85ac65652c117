#include "destinations/video_destination.h"

#include <QDir>
#include <QRegularExpression>

#include "destination_test.h"
#include "frame/jpeg.h"
#include "settings/image_settings.h"
#include "settings/recording_settings.h"
#include "support/beeping_microphone.h"
#include "support/no_new_threads.h"
#include "support/played_file.h"
#include "texts/recording_texts.h"

namespace vardex {
namespace {

String u(const char* text) { return String::fromUtf8(text); }

/// Feeds a video destination like a source with 25 pictures per second.
class RecordVideoTest : public DestinationTest {
protected:
    explicit RecordVideoTest(std::int64_t memory = 8'000'000'000)
        : registry(setUpContext(memory)) {}

    void add(const DestinationSettings& settings) {
        registry.addFromSettings(settings);
        begin_ = tickMs();
    }
    void feed(int milliseconds, const AddressedFrame& like) {
        for (const std::int64_t end = tickMs() + milliseconds; tickMs() < end;) {
            AddressedFrame next = like;
            next.tickCount = tickMs();
            handOver(registry, next);
            std::this_thread::sleep_for(Milliseconds(40));
        }
    }
    static AddressedFrame colored(QSize size) {
        QImage image(size, QImage::Format_BGR888);
        image.fill(Qt::darkBlue);
        AddressedFrame result = frame();
        result.setImage(image);
        return result;
    }
    PlayedFile play(const String& name) { return playFile(ArchivePaths::root() + u'/' + name); }

    BeepingMicrophone microphone;
    DestinationRegistry registry;
    std::int64_t begin_ = 0;

private:
    const DestinationContext& setUpContext(std::int64_t memory) {
        context.sound = &microphone;
        context.memory = memory;
        return context;
    }
};

/// The second one goes on with the same alarm, for example after the camera was unplugged.
TEST_F(RecordVideoTest, EachFileIsUnderTheMinuteInWhichItBegins) {
    DestinationSettings settings = element(DestinationKinds::video);
    RecordingSettings(settings).setSoundSource(u("Microphone"));
    add(settings);
    for (const char* time : {"2024-05-07 23:59:58", "2024-05-08 00:01:00"}) {
        const auto now = [time](Motion motion) {
            AddressedFrame frame = motionFrame(motion, u("2024-05-07 23:59:58"));
            frame.captureTime = DateTime::parse(u(time));
            return frame;
        };
        feed(40, now(Motion::Started));
        feed(1960, now(Motion::Continuing));
        feed(40, now(Motion::Ended));
    }
    registry.remove(kId);
    const StringList files = archived();
    ASSERT_EQ(files.size(), 2);
    EXPECT_TRUE(files[0].startsWith(u("motion/Yard/video/2024/05/07/23/59/20")));
    EXPECT_TRUE(files[1].startsWith(u("motion/Yard/video/2024/05/08/00/01/20")));
    for (const String& file : files) {
        const PlayedFile video = play(file);
        EXPECT_EQ(video.error, String());
        EXPECT_NEAR(video.durationSeconds, 2, 0.3);
        EXPECT_TRUE(video.hasSound);
    }
}

TEST_F(RecordVideoTest, MotionsShareAFileWhenTheUserWantsIt) {
    DestinationSettings settings = element(DestinationKinds::video);
    RecordingSettings(settings).setKeepMotions(true);
    RecordingSettings(settings).setSoundSource(u("Pulled out"));
    add(settings);
    for (int motion = 0; motion < 3; ++motion) {
        feed(600, motionFrame(Motion::Started, u("2024-05-07 13:45:10")));
        feed(400, motionFrame(Motion::Ended, u("2024-05-07 13:45:10")));
    }
    const auto troubles = RecordingReport::troubles();
    ASSERT_EQ(troubles.size(), 1);
    EXPECT_EQ(troubles[0].reasonText(), String(RecordingTexts::noSound));
    registry.remove(kId);
    ASSERT_EQ(archived().size(), 1);
    const PlayedFile video = play(archived()[0]);
    EXPECT_EQ(video.error, String());
    EXPECT_NEAR(video.durationSeconds, 1.8, 0.3) << "without the pauses";
    EXPECT_FALSE(video.hasSound) << "another microphone is not opened instead";
    EXPECT_FALSE(LossList::all().text().contains(RecordingTexts::noSound())) << "it was saved";
}

TEST_F(RecordVideoTest, WhoeverComesAfterASleepIsUnderTheNewDay) {
    DestinationSettings settings = element(DestinationKinds::video);
    RecordingSettings(settings).setKeepMotions(true);
    add(settings);
    for (const char* time : {"2024-05-07 23:10:00", "2024-05-08 07:10:00"}) {
        AddressedFrame visitor = motionFrame(Motion::Started);
        visitor.captureTime = DateTime::parse(u(time));
        feed(300, visitor);
        feed(40, motionFrame(Motion::Ended));
    }
    registry.remove(kId);
    ASSERT_EQ(archived().size(), 2);
    EXPECT_TRUE(archived()[0].startsWith(u("motion/Yard/video/2024/05/07/23/10/")));
    EXPECT_TRUE(archived()[1].startsWith(u("motion/Yard/video/2024/05/08/07/10/")));
}

TEST_F(RecordVideoTest, AZoneThatAlwaysSeesMotionIsRecordedInOnePiece) {
    add(element(DestinationKinds::video));
    const auto one = [](Motion motion) {
        AddressedFrame frame = motionFrame(motion);
        frame.motion.repeats = true;
        return frame;
    };
    const std::int64_t begin = tickMs();
    for (int i = 0; i < 10; ++i) {
        feed(40, one(Motion::Started));
        feed(40, one(Motion::Ended));
    }
    const double seconds = static_cast<double>(tickMs() - begin) / 1000;
    registry.remove(kId);
    ASSERT_EQ(archived().size(), 1);
    EXPECT_NEAR(play(archived()[0]).durationSeconds, seconds, 0.2);
}

TEST_F(RecordVideoTest, TheEndOfAnAlarmEndsItsVideoHoweverShortItWas) {
    add(element(DestinationKinds::video));
    for (int motion = 0; motion < 2; ++motion) {
        feed(300, motionFrame(Motion::Started));
        feed(100, motionFrame(Motion::Ended));
    }
    registry.remove(kId);
    EXPECT_EQ(archived().size(), 2);
}

TEST_F(RecordVideoTest, AnotherPictureSizeBeginsAnotherFile) {
    add(element(DestinationKinds::video));
    feed(300, colored({64, 48}));
    feed(300, colored({96, 64}));
    const AddressedFrame wide = colored({4608, 1728}), large = colored({4000, 3000});
    ASSERT_TRUE(waitUntil([&] { return feed(40, wide), archived().size() == 3; }));
    ASSERT_TRUE(waitUntil([&] { return feed(40, large), archived().size() == 4; }));
    registry.remove(kId);
    EXPECT_EQ(play(archived()[0]).width, 64);
    EXPECT_EQ(play(archived()[1]).width, 96) << "the second of its second: \"…_2\"";
    EXPECT_EQ(play(archived()[2]).width, 4608);
    EXPECT_EQ(play(archived()[3]).width, 4000);
}

TEST_F(RecordVideoTest, ASmallerVideoNeedsNoWholePictures) {
    DestinationSettings settings = element(DestinationKinds::video);
    ensureChildOf<ImageSettings>(settings).setScale(50);
    add(settings);
    AddressedFrame large = frame();
    large.picture = Picture::fromJpeg(Jpeg::encode(colored({1920, 1088}).image(), 75));
    feed(300, large);
    registry.remove(kId);
    ASSERT_EQ(archived().size(), 1);
    const PlayedFile video = play(archived()[0]);
    EXPECT_EQ(QSize(video.width, video.height), QSize(960, 544));
    EXPECT_FALSE(large.picture->isDecoded());
}

struct RecordVideoOnASmallComputerTest : RecordVideoTest {
    RecordVideoOnASmallComputerTest() : RecordVideoTest(3'000'000'000) {}
};

TEST_F(RecordVideoOnASmallComputerTest, LargeOnesHaveTheChosenPercentageOfTheirSizeButHalfAtMost) {
    const ByteString jpeg = Jpeg::encode(colored({4000, 3000}).image(), 75);
    for (const auto& [percent, size] :
         {std::pair(100, QSize(2000, 1504)), {50, {2000, 1504}}, {25, {1008, 752}}}) {
        DestinationSettings settings = element(DestinationKinds::video);
        ensureChildOf<ImageSettings>(settings).setScale(percent);
        add(settings);
        AddressedFrame large = frame();
        large.picture = Picture::fromJpeg(jpeg);
        const qsizetype before = archived().size();
        EXPECT_TRUE(waitUntil([&] { return feed(40, large), archived().size() > before; }));
        registry.remove(kId);
        const PlayedFile video = play(archived().last());
        EXPECT_EQ(QSize(video.width, video.height), size) << percent;
        EXPECT_FALSE(large.picture->isDecoded()) << "a small computer has no time for all of it";
    }
}

TEST_F(RecordVideoTest, ASourceThatGotAnotherNameBeginsAnotherFile) {
    add(element(DestinationKinds::video));
    AddressedFrame renamed = colored({64, 48});
    feed(300, renamed);
    renamed.sourceName = u("Garden");
    feed(300, renamed);
    registry.remove(kId);
    ASSERT_EQ(archived().size(), 2);
    EXPECT_TRUE(archived()[0].startsWith(u("continuous/Garden/")));
    EXPECT_TRUE(archived()[1].startsWith(u("continuous/Yard/")));
}

TEST_F(RecordVideoTest, AFileWithoutAFolderIsInTheCurrentOne) {
    const String before = QDir::currentPath();
    for (const auto& [own, files] : {std::pair("film.avi", 1), {"", 0}}) {
        const QTemporaryDir current;
        QDir::setCurrent(current.path());
        DestinationSettings settings = element(DestinationKinds::video);
        settings.setNoArchive(true);
        settings.setPath(u(own));
        add(settings);
        feed(300, frame());
        registry.remove(kId);
        const StringList names = QDir(current.path()).entryList(QDir::Files);
        EXPECT_EQ(names.filter(QRegularExpression(u("^film_20.*\\.ogv$"))).size(), files);
        EXPECT_EQ(names.size(), files);
        QDir::setCurrent(before);
    }
}

TEST_F(RecordVideoTest, AMovedArchiveGetsWhatWaitedForTheOldDiskAndTheRest) {
    const auto isWell = [] { return RecordingReport::troubles().empty(); };
    ArchivePaths::setRoot(missingDisk() + u("/archive"));
    add(element(DestinationKinds::video));
    ASSERT_TRUE(waitUntil([&] { return feed(40, frame()), !isWell(); }));
    ArchivePaths::setRoot(path(u("moved")));
    feed(300, frame());
    EXPECT_TRUE(waitUntil(isWell)) << "nobody needs the old disk";
    registry.remove(kId);
    EXPECT_TRUE(waitUntil([] { return archived().size() == 2; }));
    for (const String& file : archived()) EXPECT_EQ(play(file).error, String());
}

TEST_F(RecordVideoTest, GoesOnWhenTheArchiveIsBack) {
    const auto recordUntil = [&](auto condition) {
        return waitUntil([&] {
            feed(40, frame());
            return condition();
        });
    };
    const auto hasFile = [] { return archived().size() == 1; };
    const auto isTroubled = [] { return !RecordingReport::troubles().empty(); };
    const auto isWell = [] { return RecordingReport::troubles().empty(); };
    add(element(DestinationKinds::video));
    ASSERT_TRUE(recordUntil(hasFile));
    // The disk is cleared during a recording.
    ASSERT_TRUE(FileTools::deleteTree(ArchivePaths::root()));
    ASSERT_TRUE(recordUntil(isTroubled));
    ASSERT_TRUE(recordUntil(isWell));
    registry.remove(kId);
    EXPECT_TRUE(hasFile());

    // First there is no space for a new file, then there is.
    ArchiveSpace::setReserveMb(0xFFFFFFFF);
    add(element(DestinationKinds::video));
    ASSERT_TRUE(recordUntil(isTroubled));
    EXPECT_TRUE(hasFile());
    ArchiveSpace::setReserveMb(0);
    ASSERT_TRUE(recordUntil(isWell));
    registry.remove(kId);
    EXPECT_EQ(archived().size(), 2);
    for (const String& file : archived()) EXPECT_EQ(play(file).error, String());
}

TEST_F(RecordVideoTest, GoesOnWhenTheSystemHasAThreadForTheVideoAgain) {
    const auto recordUntil = [&](bool isTroubled) {
        return waitUntil([&] {
            feed(40, frame());
            return RecordingReport::troubles().empty() != isTroubled;
        });
    };
    add(element(DestinationKinds::video));
    {
        const NoNewThreads none;
        ASSERT_TRUE(recordUntil(true));
    }
    ASSERT_TRUE(recordUntil(false));
    registry.remove(kId);
    EXPECT_EQ(archived().size(), 1);
}

TEST_F(RecordVideoTest, OutlivesWhateverItsWriterThrows) {
    std::atomic<bool> hasMemory{true};
    microphone.clock = [&] {
        if (!hasMemory) throw std::bad_alloc();
        return tickMs();
    };
    DestinationSettings settings = element(DestinationKinds::video);
    RecordingSettings(settings).setSoundSource(u("Microphone"));
    add(settings);
    const auto recordUntil = [&](bool isTroubled) {
        return waitUntil([&] {
            feed(40, frame());
            return RecordingReport::troubles().empty() != isTroubled;
        });
    };
    ASSERT_TRUE(recordUntil(false));
    hasMemory = false;
    ASSERT_TRUE(recordUntil(true));
    hasMemory = true;
    EXPECT_TRUE(recordUntil(false));
    registry.remove(kId);
}

TEST(VideoDestination, TheListOfLengths) {
    const std::map<int, int> minutes = {{-1, 5}, {0, 1},   {2, 5},    {5, 30},
                                        {6, 60}, {9, 240}, {17, 720}, {18, 5}};
    for (const auto& [index, length] : minutes)
        EXPECT_EQ(VideoDestination::splitLength(index), std::chrono::minutes(length)) << index;
}

}  // namespace
}  // namespace vardex

#include "destination_test.h"
#include "support/heard_sound.h"

namespace vardex {
namespace {

constexpr Name kAlarm{u"/opt/lib/vardex/0.1/resources/sounds/alarm.wav"};  // gone with its version

class MediaPlaybackTest : public DestinationTest {
protected:
    void start(const String& path) {
        DestinationSettings settings = element(DestinationKinds::playMedia);
        settings.setPath(path);
        registry.addFromSettings(settings);
    }
    const HeardSound sound;
    DestinationRegistry registry{context};
};

TEST_F(MediaPlaybackTest, TheAlarmIsHeard) {
    start(u"/no/such/sound.wav"_s);
    handOver(registry, frame(1000));
    ASSERT_TRUE(waitUntil([&] { return told().value(0).contains(u"/no/such/sound.wav"_s); }));
    DestinationSettings settings = element(DestinationKinds::playMedia);
    settings.setPath(kAlarm);
    registry.find(kId)->setSettings(settings, false);
    handOver(registry, frame(2000));
    EXPECT_TRUE(waitUntil([&] { return sound.isAny(); }));
}

TEST_F(MediaPlaybackTest, ANewSoundDoesNotWaitForTheEndOfTheOldOne) {
    constexpr int kMinute = 60 * 8000;
    const ByteString head(
        "RIFF\x24\x53\x07\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x40\x1f\0\0\1\0\x08\0"
        "data\0\x53\x07\0",
        44);
    FileTools::writeFile(path(u"long.wav"_s), head + ByteString(kMinute, 'x'));
    start(path(u"long.wav"_s));
    handOver(registry, frame(1000));
    ASSERT_TRUE(waitUntil([&] { return sound.isAny(); }));
    DestinationSettings settings = element(DestinationKinds::playMedia);
    settings.setPath(u"/no/such/sound.wav"_s);
    registry.find(kId)->setSettings(settings, false);
    handOver(registry, frame(2000));
    EXPECT_TRUE(waitUntil([] { return !told().isEmpty(); }));
}

TEST_F(MediaPlaybackTest, IsHeardAgainOnceTheSoundCardIsBack) {
    start(kAlarm);
    const auto alarmsUntil = [this](const auto& condition) {
        return waitUntil([&] {
            handOver(registry, frame());
            return condition();
        });
    };
    ASSERT_TRUE(alarmsUntil([this] { return sound.isAny(); }));
    sound.unplug();
    ASSERT_TRUE(alarmsUntil([] { return told().value(0).contains(u"alarm.wav"_s); }));
    sound.plugIn();
    EXPECT_TRUE(alarmsUntil([this] { return sound.isAny(); }));
}

}  // namespace
}  // namespace vardex

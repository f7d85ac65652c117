#include "action_test.h"
#include "runtime/paths.h"

namespace vardex {
namespace {

/// The computer's sound goes into a file.
class MediaPlaybackTest : public ActionTest {
protected:
    MediaPlaybackTest() {
        const String config = path(u"asound.conf"_s);
        FileTools::writeFile(
            config,
            toByteString(u"pcm.null { type null }\n"
                         "pcm.!default { type file slave.pcm null format raw file \"%1\" }\n"_s.arg(
                             path(u"heard"_s))));
        qputenv("ALSA_CONFIG_PATH", toByteString(config));
    }
    ~MediaPlaybackTest() override { qunsetenv("ALSA_CONFIG_PATH"); }

    /// The device never waits: between the pieces of the sound it gets silence.
    bool isHeard() {
        constexpr qsizetype kSome = 1000;
        const ByteString sound = FileTools::readFile(path(u"heard"_s)).left(1 << 20);
        return sound.size() - sound.count('\0') > kSome;
    }
};

TEST_F(MediaPlaybackTest, TheAlarmIsHeard) {
    ActionRegistry registry(context);
    ActionSettings settings = element(ActionKinds::playMedia);
    settings.setPath(u"/no/such/sound.wav"_s);
    registry.addFromSettings(settings, 1);
    registry.deliver(frame(1000));
    ASSERT_TRUE(waitUntil([&] { return archived().size() == 1; }));
    settings.setPath(PathTools::join(Paths::resources(), u"sounds/alarm.wav"_s));
    registry.find(kId)->setSettings(settings, false);
    registry.deliver(frame(2000));
    EXPECT_TRUE(waitUntil([&] { return isHeard(); }));
}

}  // namespace
}  // namespace vardex

#include "action_test.h"
#include "support/heard_sound.h"

namespace vardex {
namespace {

class MediaPlaybackTest : public ActionTest {
protected:
    const HeardSound sound;
};

TEST_F(MediaPlaybackTest, TheAlarmIsHeard) {
    ActionRegistry registry(context);
    ActionSettings settings = element(ActionKinds::playMedia);
    settings.setPath(u"/no/such/sound.wav"_s);
    registry.addFromSettings(settings);
    handOver(registry, frame(1000));
    ASSERT_TRUE(waitUntil([&] { return events.pop().argument.contains(u"/no/such/sound.wav"_s); }));
    settings.setPath(u"/opt/lib/vardex/0.1/resources/sounds/alarm.wav"_s);  // gone with its version
    registry.find(kId)->setSettings(settings, false);
    handOver(registry, frame(2000));
    EXPECT_TRUE(waitUntil([&] { return sound.isAny(); }));
}

}  // namespace
}  // namespace vardex

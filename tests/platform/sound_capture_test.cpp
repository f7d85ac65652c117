#include "platform/sound_capture.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// The only input of the machine is a "microphone" without a clock, which repeats a file.
struct SoundInputs : testing::Test {
    QTemporaryDir folder;
    std::unique_ptr<SoundCapture> capture = makeSoundCapture();

    void SetUp() override {
        const String samples = folder.filePath(u"samples"_s);
        FileTools::writeFile(samples, ByteString(400'000, 'x'));
        const String settings = folder.filePath(u"asound.conf"_s);
        FileTools::writeFile(settings,
                             "pcm.default { type file; file /dev/null; slave.pcm { type null }\n"
                             " infile \"" +
                                 toByteString(samples) + "\"; hint { show on } }\n");
        qputenv("ALSA_CONFIG_PATH", toByteString(settings));
    }
    void TearDown() override { qunsetenv("ALSA_CONFIG_PATH"); }
};

TEST_F(SoundInputs, TheDefaultInputIsListedAndDeliversInStepWithTheClock) {
    const StringList inputs = capture->deviceDescriptions();
    ASSERT_EQ(inputs.size(), 1);
    const auto stream = capture->open(inputs[0], {});
    ASSERT_TRUE(stream);
    const std::int64_t begin = tickMs();
    ByteString sound;
    ASSERT_TRUE(waitUntil([&] {
        sound += stream->read(44'100);
        return sound.size() >= 22'050;
    }));
    EXPECT_GE(tickMs() - begin, 480) << "half a second of sound takes half a second";
    EXPECT_EQ(sound[0], 'x');
    EXPECT_TRUE(stream->isAlive());
}

TEST_F(SoundInputs, AnUnknownNameNeverOpensAnotherMicrophone) {
    EXPECT_FALSE(capture->open(u"Pulled out"_s, {}));
    EXPECT_FALSE(capture->open({}, {}));
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include <QDirIterator>

#include "app/prepared_settings.h"
#include "archive/archive_paths.h"
#include "archive/disk_question.h"
#include "net/http_client.h"
#include "program/prepared_world.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/played_file.h"
#include "support/wait_until.h"
#include "texts/recording_texts.h"

namespace vardex {
namespace {

/// How a network drive behaves.
struct Drive {
    int answerMs;       ///< for each answer
    int silentSeconds;  ///< it gives none at all
};

/// A webcam that records its own stream on such a drive, and a siren once a second.
class Watch {
public:
    explicit Watch(const Drive& drive) : drive_(drive) {
        const String siren = world_.filePath(u"siren"_s);
        FileTools::writeFile(siren, "#!/bin/sh\ndate +%s%3N >>\"$HOME/heard\"\n");
        QFile::setPermissions(siren, QFile::ReadOwner | QFile::ExeOwner);
        const String document =
            uR"(<Vardex><Model><Source id='1' webId='1' name='Webcam' type='device' on='T'
                  address='Test camera' captureInterval='100'>
                <Processor id='10' type='interval' on='T'>
                  <Action id='11' type='video-device' name='Own stream' on='T'/>
                  <Action id='12' type='run-program' name='Siren' on='T' interval='1000' path='%1'/>
                </Processor></Source></Model>
                <WebServer enabled='TRUE' port='%2' login='owner' password='secret'/></Vardex>)"_s
                .arg(siren, String::number(port_));
        FileTools::writeFile(data() + u'/' + FileNames::defaultSettings, toByteString(document));
        FileTools::writeFile(archive() + u".slow"_s, ByteString::number(drive.answerMs));
        qputenv("VARDEX_TEST_CAMERA", "1");
        qputenv("LD_PRELOAD", VARDEX_WINDOWS_SHARE);
        qputenv("WINDOWS_SHARE", toByteString(archive()));
        program_.emplace(world_);
        qunsetenv("LD_PRELOAD");
        qunsetenv("VARDEX_TEST_CAMERA");
    }

    /// Lives for that many seconds, and notes what people see.
    void live(double seconds) {
        const std::int64_t end = tickMs() + static_cast<std::int64_t>(seconds * 1000);
        while (tickMs() < end) {
            const ByteString picture = fetch(u"live.1.jpg"_s);
            const std::int64_t now = tickMs();
            if (!picture.isEmpty() && std::exchange(picture_, picture) != picture) {
                if (pictureTick_ > 0) longestStill_ = std::max(longestStill_, now - pictureTick_);
                pictureTick_ = now;
            }
            isTold_ |= isTroubled();
            pause({}, Milliseconds(50));
        }
    }
    void play() {
        ASSERT_TRUE(waitUntil([&] { return !videos().isEmpty() && !heard().empty(); }));
        live(2);
        if (drive_.silentSeconds > 0) {
            FileTools::writeFile(archive() + u".away"_s, {});
            live(drive_.silentSeconds);
            FileTools::remove(archive() + u".away"_s);
        }
        live(5);
        EXPECT_LT(longestStill_, 1000 * kSlowness) << "the live picture goes on";
        EXPECT_EQ(isTold_, drive_.silentSeconds * 1000 > DiskQuestion::kAway.count());
        EXPECT_TRUE(waitUntil([&] { return !isTroubled(); }));
        EXPECT_GE(program_->terminate().count(), 0);

        const std::vector<std::int64_t> sirens = heard();
        for (std::size_t i = 1; i < sirens.size(); ++i)
            EXPECT_LT(sirens[i] - sirens[i - 1], 2000 * kSlowness) << "siren " << i;
        ASSERT_EQ(videos().size(), 1);
        const PlayedFile video = playFile(videos()[0]);
        EXPECT_EQ(video.error, String());
        EXPECT_GT(video.durationSeconds, 7 + drive_.silentSeconds);
        for (std::size_t i = 1; i < video.pictures.size(); ++i)
            EXPECT_LT(video.pictures[i].seconds - video.pictures[i - 1].seconds, 0.3 * kSlowness)
                << "at " << video.pictures[i].seconds;
    }

    /// On a drive that takes less in a second than the webcam records.
    void playTooSlowly() {
        FileTools::writeFile(archive() + u".speed"_s, "80");
        ASSERT_TRUE(waitUntil([&] { return !videos().isEmpty(); }));
        live(60);
        EXPECT_TRUE(toString(fetch({})).contains(RecordingTexts::tooSlow()));
        EXPECT_GE(program_->terminate().count(), 0);
        ASSERT_EQ(videos().size(), 1);
        EXPECT_GT(playFile(videos()[0]).durationSeconds, 42 / kSlowness)
            << "it falls some seconds behind, and no further";
    }

private:
    String data() const { return RunningProgram::dataFolder(world_); }
    String archive() const { return data() + u'/' + FileNames::archive; }
    ByteString fetch(const String& page) const {
        HttpOptions options;
        options.headers = u"Authorization: Basic "_s +
                          toString(ByteString("owner:secret").toBase64()) + u"\r\n"_s;
        return HttpClient().get(u"http://127.0.0.1:%1/%2"_s.arg(port_).arg(page), options);
    }
    bool isTroubled() const { return toString(fetch({})).contains(RecordingTexts::notConnected()); }
    StringList videos() const {
        StringList files;
        QDirIterator all(archive(), {u"*.mkv"_s}, QDir::Files, QDirIterator::Subdirectories);
        while (all.hasNext()) files += all.next();
        return files;
    }
    /// When the siren sounded.
    std::vector<std::int64_t> heard() const {
        std::vector<std::int64_t> times;
        for (const ByteString& line : FileTools::readFile(world_.filePath(u"heard"_s)).split('\n'))
            if (!line.isEmpty()) times.push_back(line.toLongLong());
        return times;
    }

    const Drive drive_;
    const QTemporaryDir world_;
    const int port_ = freePort();
    std::optional<RunningProgram> program_;
    ByteString picture_;
    std::int64_t pictureTick_ = 0, longestStill_ = 0;
    bool isTold_ = false;
};

TEST(SlowDrive, CostsAWebcamNothing) { Watch({.answerMs = 0, .silentSeconds = 7}).play(); }

TEST(ThoroughSlowDrive, CostsAWebcamNothing) {
    for (const Drive& drive : {Drive{0, 0}, {200, 0}, {500, 0}, {0, 12}, {0, 20}}) {
        SCOPED_TRACE(testing::Message()
                     << drive.answerMs << " ms, silent for " << drive.silentSeconds << " s");
        Watch(drive).play();
    }
}

TEST(ThoroughSlowDrive, OneThatCannotKeepUpCostsPicturesButHardlyTheEnd) {
    Watch({.answerMs = 0, .silentSeconds = 0}).playTooSlowly();
}

}  // namespace
}  // namespace vardex

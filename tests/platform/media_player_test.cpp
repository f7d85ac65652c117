#include "platform/media_player.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <cmath>

#include "platform/linux/gst_objects.h"
#include "platform/test_films.h"
#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

void toMatroska(const String& from, const String& to) {
    const auto pipeline = Gst::launch(
        u"filesrc location=\"%1\" ! oggdemux ! theoradec ! theoraenc ! "
        "matroskamux ! filesink location=\"%2\""_s.arg(from, to)
            .toStdString());
    ASSERT_TRUE(pipeline);
    gst_element_set_state(pipeline.get(), GST_STATE_PLAYING);
    const Gst::Object<GstBus> bus(gst_element_get_bus(pipeline.get()));
    const Gst::Message end(gst_bus_timed_pop_filtered(
        bus.get(), 10 * GST_SECOND, GstMessageType(GST_MESSAGE_EOS | GST_MESSAGE_ERROR)));
    EXPECT_EQ(GST_MESSAGE_TYPE(end.get()), GST_MESSAGE_EOS);
    gst_element_set_state(pipeline.get(), GST_STATE_NULL);
}

/// The films, made once.
class MediaPlayerTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        folder = new QTemporaryDir;
        recordTestFilm(film("sound.ogv"), TestSound::Beeps);
        recordTestFilm(film("silent.ogv"));
        toMatroska(film("silent.ogv"), film("silent.mkv"));
    }
    static void TearDownTestSuite() { delete folder; }
    static String film(const char* name) { return folder->filePath(QString::fromLatin1(name)); }
    static String damaged(const char* of, const std::function<void(ByteString&)>& damage) {
        ByteString bytes = FileTools::readFile(film(of));
        damage(bytes);
        const String path = film("damaged") + u'.' + QString::fromLatin1(of);
        FileTools::writeFile(path, bytes);
        return path;
    }

    /// Takes what the player has until it has nothing to do, or the condition holds.
    void follow(const std::function<bool()>& enough = [] { return false; }) {
        waitUntil([&] {
            MediaPlayer::News news = player->news();
            if (!news.picture.isNull()) {
                shown = secondsShown(news.picture);
                ++pictures;
            }
            ended = ended || news.hasEnded;
            return enough() || !player->isBusy();
        });
    }
    double shownAt(double seconds, MediaPlayer::Seek how = MediaPlayer::Seek::Exact) {
        shown = -1;
        player->seek(Milliseconds(int(seconds * 1000)), how);
        follow();
        return shown;
    }

    static QTemporaryDir* folder;
    const std::unique_ptr<MediaPlayer> player = makeMediaPlayer(MediaOutput::PictureAndSound);
    double shown = -1;
    int pictures = 0;
    bool ended = false;
};
QTemporaryDir* MediaPlayerTest::folder;

TEST_F(MediaPlayerTest, ShowsEveryPlaceOfAFilm) {
    for (const char* name : {"sound.ogv", "silent.ogv", "silent.mkv"}) {
        ASSERT_TRUE(player->open(film(name))) << name;
        follow();
        EXPECT_NEAR(shown, 0, 0.2) << name;
        EXPECT_NEAR(double(player->length().count()) / 1000, kTestFilmSeconds, 0.3) << name;
        for (const double place : {13.0, 5.0, 19.0, 0.0, 7.7})
            EXPECT_NEAR(shownAt(place), place, 0.3) << name;
        EXPECT_NEAR(shownAt(kTestFilmSeconds), kTestFilmSeconds, 0.3) << name << ": its end";
        EXPECT_NEAR(shownAt(12, MediaPlayer::Seek::Fast), 12, 64.0 / kTestFilmRate) << name;
    }
}

TEST_F(MediaPlayerTest, PlaysToTheEndAndAnew) {
    ASSERT_TRUE(player->open(film("sound.ogv")));
    shownAt(19);
    const std::int64_t begin = tickMs();
    EXPECT_TRUE(player->play());
    follow();
    EXPECT_TRUE(ended);
    EXPECT_NEAR(double(tickMs() - begin), 1000, 400);
    EXPECT_NEAR(shown, kTestFilmSeconds, 0.3);
    EXPECT_GE(pictures, 7);
    EXPECT_EQ(player->state(), MediaPlayer::State::Stopped);

    EXPECT_TRUE(player->play());
    follow([&] { return shown > 0.3 && shown < 5; });
    EXPECT_LT(shown, 5) << "it begins anew";
    EXPECT_TRUE(player->pause());
    const Milliseconds place = player->position();
    follow();
    EXPECT_EQ(player->position(), place);
    EXPECT_TRUE(player->stop());
    follow();
    EXPECT_NEAR(shown, 0, 0.2);
    EXPECT_EQ(player->position().count(), 0);
}

TEST_F(MediaPlayerTest, KeepsItsSpeed) {
    player->setRate(16);
    ASSERT_TRUE(player->open(film("sound.ogv")));
    std::int64_t begin = tickMs();
    player->play();
    follow();
    EXPECT_TRUE(ended);
    EXPECT_NEAR(double(tickMs() - begin), 1000.0 * kTestFilmSeconds / 16, 250);

    player->setRate(0.25);
    shownAt(5);
    begin = tickMs();
    player->play();
    follow([&] { return tickMs() - begin > 1000; });
    EXPECT_NEAR(double(player->position().count()), 5250, 150);
    player->setRate(4);
    follow([&] { return tickMs() - begin > 2000; });
    EXPECT_NEAR(double(player->position().count()), 9250, 700);
}

TEST_F(MediaPlayerTest, ShowsWhatIsLeftOfADamagedFilm) {
    const auto half = [](ByteString& bytes) { bytes.truncate(bytes.size() / 2); };
    const auto hole = [](ByteString& bytes) {
        std::fill_n(bytes.begin() + 4 * bytes.size() / 10, 1024, '\0');
    };
    const auto zeros = [](ByteString& bytes) { bytes += ByteString(65536, '\0'); };
    for (const char* name : {"sound.ogv", "silent.mkv"}) {
        ASSERT_TRUE(player->open(damaged(name, half))) << name;
        EXPECT_NEAR(shownAt(4), 4, 0.3) << name;
        ASSERT_TRUE(player->open(damaged(name, hole))) << name;
        EXPECT_NEAR(shownAt(2), 2, 0.3) << name;
        EXPECT_NEAR(shownAt(18), 18, 0.3) << name;
        ASSERT_TRUE(player->open(damaged(name, zeros))) << name;
        EXPECT_NEAR(shownAt(18), 18, 0.3) << name;
    }

    for (const auto& damage : std::vector<std::function<void(ByteString&)>>{
             [](ByteString& bytes) { bytes.clear(); },
             [](ByteString& bytes) { bytes.truncate(1000); },
             [](ByteString& bytes) { bytes.fill('x'); },
         }) {
        EXPECT_FALSE(player->open(damaged("silent.ogv", damage)));
        EXPECT_EQ(player->state(), MediaPlayer::State::Closed);
        EXPECT_FALSE(player->play());
    }
    EXPECT_FALSE(player->open(film("nothing.ogv")));
}

}  // namespace
}  // namespace vardex

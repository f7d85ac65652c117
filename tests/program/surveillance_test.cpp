#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <QDirIterator>

#include "net/http_client.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "runtime/names.h"
#include "support/loopback_camera.h"
#include "support/media_probe.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

int freePort() {
    const int fd = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(fd, reinterpret_cast<sockaddr*>(&address), size);
    getsockname(fd, reinterpret_cast<sockaddr*>(&address), &size);
    close(fd);
    return ntohs(address.sin_port);
}

/// Four cameras, three of which are recorded all the time; the last one watches for motion. An
/// administrator has prepared the settings.
class Surveillance : public testing::Test {
protected:
    void SetUp() override {
        String sources;
        for (int i = 0; i < 4; ++i)
            sources +=
                QStringLiteral(
                    "<Source id='%1' webId='%1' name='Camera %1' type='network' on='T'"
                    " address='%2' urls='%2' captureInterval='100'>"
                    "<Processor id='%11' type='interval' on='%3'>"
                    "<Action id='%12' type='video' name='Video' on='T' interval='100'"
                    " splitLength='6'/>"
                    "<Action id='%13' type='picture' name='Pictures' on='T' interval='500'/>"
                    "</Processor>"
                    "<Processor id='%14' type='motion' on='%4'>"
                    "<Action id='%15' type='picture' name='Motion' on='T' interval='500'/>"
                    "<Zone id='%16' name='Everywhere' on='T' rect='0,0,320,240' threshold='20'"
                    " hold='1' targets='%15'/>"
                    "</Processor></Source>")
                    .replace(QStringLiteral("%2"), cameras_[i].streamUrl())
                    .replace(QStringLiteral("%3"), flagText(i < 3))
                    .replace(QStringLiteral("%4"), flagText(i == 3))
                    .replace(QStringLiteral("%1"), String::number(i + 1));
        const String document =
            QStringLiteral(
                "<Vardex><Model>%1</Model>"
                "<WebServer enabled='TRUE' port='%2' login='owner' password='secret'/></Vardex>")
                .arg(sources, String::number(port_));
        FileTools::writeFile(file(FileNames::defaultSettings), toByteString(document));
    }

    String file(const String& name) const {
        return RunningProgram::dataFolder(world_) + u'/' + name;
    }
    StringList recordings(const String& camera, const String& pattern) const {
        StringList files;
        QDirIterator all(file(FileNames::archive), {pattern}, QDir::Files,
                         QDirIterator::Subdirectories);
        while (all.hasNext())
            if (const String path = all.next(); path.contains(u'/' + camera + u'/'))
                files.append(path);
        files.sort();
        return files;
    }
    StringList videos(int camera) const {
        return recordings(QStringLiteral("Camera %1").arg(camera), QStringLiteral("*.ogv"));
    }
    StringList photos(int camera) const {
        return recordings(QStringLiteral("Camera %1").arg(camera), QStringLiteral("*.jpg"));
    }
    bool everythingIsRecorded(int photosEach) const {
        for (int camera = 1; camera <= 4; ++camera)
            if (photos(camera).size() < photosEach || (camera < 4 && videos(camera).isEmpty()))
                return false;
        return true;
    }
    ByteString fetch(const String& path, const char* login = "owner:secret") const {
        HttpClient client;
        HttpOptions options;
        options.headers = QStringLiteral("Authorization: Basic ") +
                          toString(QByteArray(login).toBase64()) + QStringLiteral("\r\n");
        options.timeout = std::chrono::seconds(5);
        return client.get(QStringLiteral("http://127.0.0.1:%1/%2").arg(port_).arg(path), options);
    }

    const QTemporaryDir world_;
    const int port_ = freePort();
    LoopbackCamera cameras_[4];
};

TEST_F(Surveillance, ADayFromStartToStop) {
    RunningProgram program(world_);
    ASSERT_TRUE(waitUntil([&] { return everythingIsRecorded(2); }, std::chrono::seconds(20)));

    for (int camera = 1; camera <= 4; ++camera)
        EXPECT_FALSE(QImage::fromData(fetch(QStringLiteral("live.%1.jpg").arg(camera))).isNull());
    EXPECT_TRUE(fetch(QStringLiteral("live.1.jpg"), "owner:wrong").isEmpty());

    // Somebody starts the program a second time: it leaves the first one alone.
    EXPECT_EQ(0, RunningProgram(world_).waitForEnd(std::chrono::seconds(10)));
    EXPECT_TRUE(program.isRunning());

    // A change of the last camera's settings while the others record.
    const int shownBefore = cameras_[3].picturesSent();
    fetch(QStringLiteral("detection.html"));
    EXPECT_TRUE(cameras_[3].waitForPictures(shownBefore + 20));
    const auto seen = photos(4).size();
    const auto others = photos(1).size();
    EXPECT_TRUE(waitUntil([&] { return photos(1).size() >= others + 3; }));
    EXPECT_LE(photos(4).size(), seen + 1) << "motion detection is off";

    const Milliseconds took = program.terminate();
    EXPECT_GE(took.count(), 0) << "exit code 0";
    EXPECT_LE(took.count(), 3000);
    for (int camera = 1; camera <= 3; ++camera) {
        ASSERT_EQ(1, videos(camera).size()) << "the change cut no recording";
        const MediaProbe video = MediaProbe::of(videos(camera)[0]);
        EXPECT_TRUE(video.playsToTheEnd);
        EXPECT_GT(video.pictures, 10);
    }

    // The change was kept.
    RunningProgram next(world_);
    const auto last = photos(1).size();
    ASSERT_TRUE(waitUntil([&] { return photos(1).size() >= last + 3; }));
    EXPECT_LE(photos(4).size(), seen + 1);
    EXPECT_GE(next.terminate().count(), 0);
}

TEST_F(Surveillance, AKillLosesNothingThatWasStored) {
    RunningProgram program(world_);
    ASSERT_TRUE(waitUntil([&] { return everythingIsRecorded(3); }, std::chrono::seconds(20)));
    program.kill();

    StringList stored;
    for (int camera = 1; camera <= 4; ++camera) {
        for (const String& photo : photos(camera))
            EXPECT_FALSE(QImage(photo).isNull()) << photo.toStdString();
        stored += photos(camera) + videos(camera);
    }
    for (int camera = 1; camera <= 3; ++camera)
        EXPECT_GT(MediaProbe::of(videos(camera).value(0)).pictures, 0) << "plays up to the kill";

    RunningProgram next(world_);
    EXPECT_TRUE(waitUntil([&] { return everythingIsRecorded(6); }, std::chrono::seconds(20)));
    for (const String& path : stored) EXPECT_TRUE(FileTools::exists(path)) << path.toStdString();
    EXPECT_GE(next.terminate().count(), 0);
}

}  // namespace
}  // namespace vardex

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>

#include "app/first_start.h"
#include "archive/archive_paths.h"
#include "net/http_client.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// Without a display, a camera or any settings: the owner finds the way in, sees something move,
/// and its motion is in the archive.
TEST(FirstStart, ShowsAMovingPictureAndStoresItsMotion) {
    const QTemporaryDir world;
    qputenv("VARDEX_TEST_CAMERA", "1");
    RunningProgram program(world);
    qunsetenv("VARDEX_TEST_CAMERA");
    const String data = RunningProgram::dataFolder(world) + u'/';

    const String noteFile = data + FirstLogin::fileName;
    ASSERT_TRUE(waitUntil([&] { return FileTools::exists(noteFile); }));
    EXPECT_EQ(QFile::ReadOwner | QFile::WriteOwner | QFile::ReadUser | QFile::WriteUser,
              QFile::permissions(noteFile));
    const String note = toString(FileTools::readFile(noteFile));
    const auto found = QRegularExpression(u"http://[^:]+:(\\d+)/.*: (\\S+)\n.*: (\\S+)\n"_s,
                                          QRegularExpression::DotMatchesEverythingOption)
                           .match(note);
    ASSERT_TRUE(found.hasMatch()) << note.toStdString();

    const auto fetch = [&] {
        HttpOptions options;
        options.headers =
            u"Authorization: Basic "_s +
            toString(toByteString(found.captured(2) + u':' + found.captured(3)).toBase64()) +
            u"\r\n"_s;
        return HttpClient().get(u"http://127.0.0.1:%1/live.1.jpg"_s.arg(found.captured(1)),
                                options);
    };
    ByteString first;
    ASSERT_TRUE(waitUntil([&] { return !(first = fetch()).isEmpty(); }));
    EXPECT_TRUE(waitUntil([&] { return fetch() != first; })) << "it moves";
    EXPECT_TRUE(waitUntil([&] {
        return QDirIterator(data + FileNames::archive + u'/' + FileNames::motion, {u"*.jpg"_s},
                            QDir::Files, QDirIterator::Subdirectories)
            .hasNext();
    }));
    EXPECT_GE(program.terminate().count(), 0);
}

}  // namespace
}  // namespace vardex

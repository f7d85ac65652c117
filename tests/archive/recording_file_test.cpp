#include "archive/recording_file.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <QTemporaryDir>
#include <cerrno>
#include <future>

#include "archive/archive_space.h"
#include "runtime/files.h"
#include "support/disk_idle.h"
#include "support/other_disk.h"

/// Some servers accept a file, and have no room for it when it is closed.
static std::atomic<bool> isServerFull{false};
extern "C" int close(int fd) {
    const bool isRefused = isServerFull && (fcntl(fd, F_GETFL) & O_ACCMODE) == O_RDWR;
    const auto result = static_cast<int>(syscall(SYS_close, fd));
    if (!isRefused) return result;
    errno = EDQUOT;
    return -1;
}

namespace vardex {
namespace {

using Leaves = RecordingFile::Leaves;

struct RecordingFileTest : testing::Test {
    const QTemporaryDir folder;
    const String path = folder.filePath(u"new/video"_s);
    const DiskQueue disk;
    std::atomic<int> attempts{0};
};

/// A network drive may need half a second for each answer, and a camera sends thirty pictures.
TEST_F(RecordingFileTest, EverythingThatCameMeanwhileIsOneAnswer) {
    std::promise<void> answer;
    {
        RecordingFile file(
            {.disk = disk, .path = path, .report = [&](const auto&) { ++attempts; }});
        disk.run([&] { return answer.get_future().wait(), true; }, 0);
        std::int64_t size = 0;
        for (int picture = 0; picture < 300; ++picture) {
            EXPECT_TRUE(file.write(size, "picture;"));
            size += 8;
        }
        EXPECT_TRUE(file.write(0, "PICTURE")) << "as at the end of a video";
    }
    EXPECT_FALSE(FileTools::exists(path));
    answer.set_value();
    waitForDisk(disk);
    EXPECT_EQ(FileTools::readFile(path), "PICTURE;" + ByteString("picture;").repeated(299));
    EXPECT_EQ(attempts, 1);
}

TEST_F(RecordingFileTest, ADiskThatTakesLongForEachAnswerButKeepsUpCostsNoPicture) {
    constexpr Milliseconds kAnswer(10 * kSlowness);
    const DiskQueue slow({.hangs = 5 * kAnswer, .late = 5 * kAnswer});
    RecordingFile file(
        {.disk = slow, .path = path, .report = [&](const auto&) { pause({}, kAnswer); }});
    const ByteString bytes(1000, 'p');
    int leftOut = 0;
    for (std::int64_t picture = 0; picture < 300; ++picture) {
        pause({}, kAnswer / 10);
        leftOut += file.takesPicture() ? 0 : 1;
        ASSERT_TRUE(file.write(picture * bytes.size(), bytes));
    }
    EXPECT_LT(leftOut, 30) << "more than a moment on a busy computer";
}

TEST_F(RecordingFileTest, LeavesTheReserveFree) {
    const auto isTaken = [&](RecordingFile& file) {
        file.write(0, "content");
        waitForDisk(disk);
        return !file.failure();
    };
    RecordingFile running({disk, path, Leaves::Reserve});
    EXPECT_TRUE(isTaken(running));
    ArchiveSpace::setReserveMb(0xFFFFFFFF);
    for (const auto& [leaves, begins] : {std::pair(Leaves::Nothing, true),
                                         {Leaves::ReserveAtBegin, false},
                                         {Leaves::Reserve, false}}) {
        RecordingFile file({disk, path, leaves});
        EXPECT_EQ(isTaken(file), begins) << static_cast<int>(leaves);
    }
    EXPECT_TRUE(waitUntil([&] { return !isTaken(running); }));
    EXPECT_TRUE(running.write(7, " and index"));
    waitForDisk(disk);
    EXPECT_EQ(FileTools::readFile(path), "content and index") << "it can be completed";
}

TEST_F(RecordingFileTest, AMemoryStickGetsTheNextFileBeforeThisOneIsTooLong) {
    for (const auto& [kind, isFull] :
         {std::pair(OtherDisk::Kind::None, false), {OtherDisk::Kind::Fat, true}}) {
        const OtherDisk stick(kind);
        RecordingFile file(
            {disk, path, Leaves::Nothing, [](const auto& failure) { EXPECT_FALSE(failure); }});
        for (const std::int64_t position : {3'999'999'000, 4'000'000'000}) {
            EXPECT_TRUE(file.write(position, "picture"));
            waitForDisk(disk);
            EXPECT_EQ(file.failure().has_value(), isFull && position == 4'000'000'000);
        }
        EXPECT_TRUE(file.write(0, "index")) << "it can be completed";
    }
    waitForDisk(disk);
}

TEST_F(RecordingFileTest, TheEndThatTheDiskDoesNotKeepIsReported) {
    int lost = 0;
    {
        RecordingFile file({disk, path, Leaves::Nothing, [&](const auto& failure) {
                                if (failure && failure->isLost) ++lost;
                            }});
        EXPECT_TRUE(file.write(0, "video"));
        waitForDisk(disk);
        isServerFull = true;
    }
    waitForDisk(disk);
    isServerFull = false;
    EXPECT_EQ(lost, 1);
}

TEST_F(RecordingFileTest, ARecordingThatHasLostAPieceEndsThere) {
    RecordingFile file({disk, path});
    EXPECT_TRUE(file.write(0, "begin"));
    waitForDisk(disk);
    FileTools::remove(path);
    file.write(5, "lost");
    waitForDisk(disk);
    ASSERT_TRUE(file.failure());
    EXPECT_TRUE(file.failure()->isLost);
    EXPECT_FALSE(file.write(9, "end"));
}

}  // namespace
}  // namespace vardex

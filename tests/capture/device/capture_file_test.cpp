#include "capture/device/capture_file.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <future>

#include "support/disk_idle.h"

namespace vardex {
namespace {

/// A camera whose stream comes from the test.
struct Camera : Pipeline {
    struct Recording : DeviceRecording {
        bool running() override { return true; }
        void finish() override {}
    };
    bool start() override { return true; }
    bool stop(int) override { return true; }
    bool takeFrame(VideoFrame&, int, const StopToken&) override { return false; }
    bool setInput(int) override { return false; }
    Failure failure() override { return Failure::None; }
    std::unique_ptr<DeviceRecording> record(const FileSpec& file) override {
        write = file.write;
        return std::make_unique<Recording>();
    }
    void send(int pictures, Milliseconds interval) {
        static const ByteString kPicture(100'000, 'p');
        for (int picture = 0; picture < pictures; ++picture) {
            pause({}, interval);
            EXPECT_TRUE(write(std::exchange(position, position + kPicture.size()), kPicture));
        }
    }
    decltype(FileSpec::write) write;
    std::int64_t position = 0;
};

TEST(CaptureFile, ADiskThatWakesUpIsNotTooSlow) {
    constexpr Milliseconds kLimit(100 * kSlowness), kAnswer(5 * kSlowness);
    const QTemporaryDir folder;
    const DiskQueue disk({.hangs = kLimit, .late = kLimit});
    std::atomic<bool> isTold = false, isSlow = false;
    const auto report = [&, pieces = 0](const std::optional<SavingFailure>& failure) mutable {
        if (!failure)
            pause({}, pieces++ == 0 || isSlow ? kLimit / 2 : kAnswer);
        else if (failure->reason == SavingFailure::Reason::TooSlow)
            isTold = true;
    };
    Camera camera;
    CaptureFile file;
    ASSERT_TRUE(file.start(camera, {}, {disk, folder.filePath(u"video"_s), {}, report}));

    std::promise<void> answer;
    disk.run([&] { return answer.get_future().wait(), true; }, 0);
    camera.send(30, 2 * kAnswer);
    answer.set_value();
    camera.send(30, 2 * kAnswer);
    EXPECT_FALSE(isTold);

    isSlow = true;
    const std::int64_t end = tickMs() + kDeadline.count();
    while (!isTold && tickMs() < end) camera.send(1, Milliseconds(0));
    EXPECT_TRUE(isTold) << "a camera that brings more than the disk takes";
    file.stop();
    waitForDisk(disk);
}

}  // namespace
}  // namespace vardex

#pragma once

#include "platform/linux/file_writer.h"
#include "platform/linux/live_video.h"
#include "platform/linux/sample_pictures.h"
#include "platform/linux/sound_feed.h"

namespace vardex {

/// The live pictures of a device, with its sound and the files that are recorded from both.
class CapturePipeline : public Pipeline {
public:
    CapturePipeline(std::shared_ptr<LiveVideo> video, std::shared_ptr<SoundFeed> sound,
                    std::shared_ptr<OpenFiles> openFiles)
        : video_(std::move(video)), sound_(std::move(sound)), openFiles_(std::move(openFiles)) {}
    ~CapturePipeline() override { stop(0); }

    bool start() override;
    bool stop(int limitMs) override;
    bool takeFrame(VideoFrame& frame, int waitMs, const StopToken& stop) override;
    bool setInput(int input) override { return video_->setInput(input); }
    std::unique_ptr<DeviceRecording> record(const FileSpec& file) override;
    Failure failure() override { return video_->failure(); }

private:
    std::shared_ptr<LiveVideo> video_;
    std::shared_ptr<SoundFeed> sound_;  ///< null: none
    std::shared_ptr<OpenFiles> openFiles_;
    SamplePictures pictures_;
};

}  // namespace vardex

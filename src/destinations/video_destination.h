#pragma once

#include <QSize>

#include "destinations/destination.h"
#include "processing/video_recorder.h"

namespace vardex {

/// Records its frames into video files of limited length. Frames of a motion are recorded while it
/// lasts, each motion into a file of its own or all into one.
class VideoDestination : public Destination {
public:
    explicit VideoDestination(const DestinationContext& context);

    /// The longest file for an index in the list of lengths.
    static Milliseconds splitLength(int index);

protected:
    bool wantsMotionEnd() const override { return true; }
    bool acceptFrame(const AddressedFrame&) override { return true; }
    /// Null for a frame whose picture the file would not show.
    PicturePtr preparePicture(const AddressedFrame& frame) override;
    void archivePicture(const AddressedFrame&, const PreparedPicture&) override {}
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;

    void onSettingsApplied() override { stopRecording(); }
    void deactivate() override { stopRecording(); }
    void onThreadEnd() override { recorder_.stopAndWait(); }
    std::optional<Milliseconds> idle() override;

private:
    bool endsMotion(const AddressedFrame& frame) const;
    void endIfFailed();
    void recordFrame(const AddressedFrame& frame, const PreparedPicture& picture);
    bool beginFile(const AddressedFrame& frame, const PreparedPicture& picture);
    String fileNameFor(const AddressedFrame& frame) const;
    void stopRecording();
    /// The time until the file has to end, if nothing more comes.
    Milliseconds timeLeft() const;
    int framesPerSecond() const;

    VideoRecorder recorder_;
    bool isRecording_ = false;  ///< also during a pause
    bool isPaused_ = false;
    String sourceName_;  ///< the file is in this source's folder
    String recordedIn_;  ///< and in this archive
    QSize size_;
    bool isHalfLogged_ = false;
    Milliseconds clockLead_{0};
    std::int64_t beginTick_ = 0;
    std::optional<std::int64_t> lastFailureTick_;  ///< when the failed file began
    std::int64_t lastPictureTick_ = 0;
    Milliseconds longestGap_{0};  ///< after which the recording ends by itself
};

}  // namespace vardex

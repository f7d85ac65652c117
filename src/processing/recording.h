#pragma once

#include "processing/audio_capture.h"
#include "processing/ogg_file.h"
#include "processing/recording_pace.h"

namespace vardex {

/// One video file in the making: lays pictures and sound on an even time line, whenever they come.
/// Knows no clock and no thread; ArchiveWriter gives it both.
///
/// Each operation answers false when the file takes nothing more; errno says why. Then let go of
/// the recording; what it wrote before can be played.
class Recording {
public:
    struct Format {
        int framesPerSecond = 10;
        int quality = 75;      ///< 0 to 100
        String soundSource{};  ///< description of a sound input; empty: no sound
    };

    /// Begins with the first picture. Null when there is no such format; errno says why. An input
    /// that does not open costs the sound only.
    static std::unique_ptr<Recording> begin(const PatientDisk& disk, const String& path,
                                            const Format& format, SoundCapture* inputs,
                                            const QImage& picture, std::int64_t tick);

    /// A picture of the size of the first one, and when it was taken. When two come within one
    /// frame, the second waits for the next.
    void addPicture(const QImage& picture, std::int64_t tick);
    /// Does what is due; to be called again at nextTick() or after any other call.
    bool advance(std::int64_t now);
    /// Nothing during a pause.
    std::optional<std::int64_t> nextTick() const;

    bool pause(std::int64_t now);
    void resume(std::int64_t now);
    /// Completes the file.
    bool finish(std::int64_t now);

    String path() const { return file_->path(); }
    bool hasContent() const { return file_->hasContent(); }
    void setLossTold() { file_->setLossTold(); }

private:
    Recording(std::unique_ptr<OggFile> file, const Format& format, AudioCapture audio);
    bool placePicture(std::int64_t now);
    bool openFrame(std::int64_t passed);
    bool writeFrames(std::int64_t frames);
    void takeSound(std::int64_t now);
    void writeSilence(std::int64_t samples);

    std::unique_ptr<OggFile> file_;
    RecordingPace pace_;
    const int framesPerSecond_;
    AudioCapture audio_;

    QImage waiting_;  ///< has no frame yet
    std::int64_t waitingTick_ = 0;
    /// The open frame's picture has been written for an earlier frame already.
    bool isRepeated_ = false;
    std::int64_t flushTick_;
    bool isPaused_ = false;
    bool hasPicture_ = true;  ///< since the last pause

    std::int64_t soundSamples_ = 0;  ///< written so far
    bool isSoundAligned_ = false;
};

}  // namespace vardex

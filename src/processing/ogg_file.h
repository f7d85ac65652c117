#pragma once

#include <memory>
#include <optional>

#include "archive/patient_disk.h"
#include "processing/theora_encoder.h"
#include "processing/vorbis_encoder.h"

namespace vardex {

/// A video file: Theora pictures, with Vorbis sound if wanted.
class OggFile {
public:
    struct Format {
        TheoraEncoder::Format video;
        std::optional<SoundFormat> sound;
    };
    /// Null when there is no such format. The file is made with its first pictures, so that one
    /// without any is never left behind.
    static std::unique_ptr<OggFile> create(const PatientDisk& disk, const String& path,
                                           const Format& format);
    /// Waits until the file is complete, but not for a disk that hangs.
    ~OggFile();

    /// Where it lies, or is to lie.
    String path() const;
    TheoraEncoder& video() { return *video_; }
    /// Null without sound.
    VorbisEncoder* sound() { return sound_.get(); }

    /// Writes what the encoders have made since the last time, in the order of its time. Call it
    /// often: a crash costs what was not written, and players read both streams side by side.
    /// False when there can be no file, it does not take it or is gone; errno says why. What a disk
    /// that hangs will take later counts as written.
    bool flush();
    /// Whether some of it is on the disk.
    bool hasContent() const;
    /// Otherwise the log tells when not all of it could be written.
    void setLossTold() { isLossTold_ = true; }

private:
    class Content;

    OggFile(const PatientDisk& disk, const String& path, const Format& format);
    void makeHeaders();
    bool write(const ByteString& pages);

    static constexpr int kVideoSerial = 1, kSoundSerial = 2;
    const PatientDisk disk_;
    std::shared_ptr<Content> content_;  ///< shared with the disk
    std::int64_t size_ = 0;             ///< with what the disk has still to take
    int error_ = 0;                     ///< why nothing more is written
    bool isLossTold_ = false;
    ByteString headers_;  ///< of the streams
    const Format format_;
    OggStream videoStream_{kVideoSerial}, soundStream_{kSoundSerial};
    std::unique_ptr<TheoraEncoder> video_;
    std::unique_ptr<VorbisEncoder> sound_;
};

}  // namespace vardex

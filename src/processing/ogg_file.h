#pragma once

#include <optional>

#include "archive/archive_file.h"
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
    static std::unique_ptr<OggFile> create(const String& path, const Format& format);

    /// Where it lies, or is to lie.
    const String& path() const { return file_ ? file_->path() : path_; }
    TheoraEncoder& video() { return *video_; }
    /// Null without sound.
    VorbisEncoder* sound() { return sound_.get(); }

    /// Writes what the encoders have made since the last time, in the order of its time. Call it
    /// often: a crash costs what was not written, and players read both streams side by side.
    /// False when there can be no file, it does not take it or is gone; errno says why.
    bool flush();
    /// Whether some of it is on the disk.
    bool hasContent() const { return file_.has_value(); }

private:
    OggFile(String path, const Format& format);
    void makeHeaders();
    bool write(const ByteString& pages);

    static constexpr int kVideoSerial = 1, kSoundSerial = 2;
    const String path_;
    std::optional<ArchiveFile> file_;  ///< once it has pictures
    ByteString headers_;               ///< of the streams
    const Format format_;
    OggStream videoStream_{kVideoSerial}, soundStream_{kSoundSerial};
    std::unique_ptr<TheoraEncoder> video_;
    std::unique_ptr<VorbisEncoder> sound_;
};

}  // namespace vardex

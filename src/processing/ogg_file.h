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
    /// Null when the file cannot be created or written; errno says why.
    static std::unique_ptr<OggFile> create(const String& path, const Format& format);

    /// Deletes a file that holds nothing but its headers.
    ~OggFile();

    const String& path() const { return file_.path(); }
    TheoraEncoder& video() { return *video_; }
    /// Null without sound.
    VorbisEncoder* sound() { return sound_.get(); }

    /// Writes what the encoders have made since the last time, in the order of its time. Call it
    /// often: a crash costs what was not written, and players read both streams side by side.
    /// False when the file does not take it or somebody deleted it; errno says why.
    bool flush();
    /// Whether some of it is on the disk.
    bool hasContent() const { return hasContent_; }

private:
    OggFile(ArchiveFile file, const Format& format);
    bool writeHeaders();

    static constexpr int kVideoSerial = 1, kSoundSerial = 2;
    ArchiveFile file_;
    const Format format_;
    OggStream videoStream_{kVideoSerial}, soundStream_{kSoundSerial};
    std::unique_ptr<TheoraEncoder> video_;
    std::unique_ptr<VorbisEncoder> sound_;
    bool hasContent_ = false;
};

}  // namespace vardex

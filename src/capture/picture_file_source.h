#pragma once

#include "capture/video_source.h"
#include "runtime/files.h"

namespace vardex {

/// Shows a picture file, and hands it to the processors once for each time that it changes.
class PictureFileSource : public VideoSource {
public:
    using VideoSource::VideoSource;

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    void onStart() override { forget(); }
    void onSettingsApplied(const SourceSettings& /*previous*/) override { forget(); }
    void captureStep() override;

private:
    void forget();

    std::optional<FileTools::Stamp> delivered_;  ///< of the file that the processors know, if any
    std::optional<FileTools::Stamp> read_;       ///< of the file that picture_ shows
    PicturePtr picture_;
};

}  // namespace vardex

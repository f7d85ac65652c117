#pragma once

#include "capture/video_source.h"

namespace vardex {

/// Shows what a plug-in's source delivers.
class PluginSource : public VideoSource {
public:
    using VideoSource::VideoSource;

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    void onSettingsApplied(const SourceSettings& previous) override;
    void onIdle() override { detach(); }

private:
    void attach(const StopToken& interrupt);
    void detach();

    String pluginName_;            ///< the source that we hold; empty: none
    std::int64_t waitsSince_ = 0;  ///< for a picture, or for another try to get the source; 0: no
};

}  // namespace vardex

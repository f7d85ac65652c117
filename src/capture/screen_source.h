#pragma once

#include "capture/video_source.h"

namespace vardex {

/// Takes pictures of the primary screen. The desktop may ask for permission when the source begins.
class ScreenSource : public VideoSource {
public:
    using VideoSource::VideoSource;

    const Text* silenceReason() const override { return reason_; }

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    void onStart() override;
    void onIdle() override;

private:
    std::shared_ptr<ScreenView> view_;
    std::atomic<const Text*> reason_{nullptr};
};

}  // namespace vardex

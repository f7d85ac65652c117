#pragma once

#include "capture/device/boards.h"
#include "capture/video_source.h"

namespace vardex {

/// One input of a board that it shares with other sources.
class BoardInputSource : public VideoSource {
public:
    using VideoSource::VideoSource;

    /// The address of such a source: the device's name and the input's place, "Board (2)".
    struct Address {
        String deviceName;
        int position = -1;  ///< -1: the text names none
        bool operator==(const Address&) const = default;
    };
    static Address parseAddress(const String& text);
    static String formatAddress(const Address& address);

    const Text* silenceReason() const override { return reason_; }

protected:
    PicturePtr grab(const StopToken& interrupt) override;
    void onStart() override;
    void onSettingsApplied(const SourceSettings& previous) override;
    void onIdle() override;
    /// grab() waits itself.
    Milliseconds intervalWithoutPicture() const override { return Milliseconds(0); }

private:
    std::shared_ptr<Board> board_;
    std::uint32_t client_ = 0;
    std::atomic<const Text*> reason_{nullptr};
};

}  // namespace vardex

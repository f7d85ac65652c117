#pragma once

#include "destinations/destination.h"
#include "destinations/sending_watch.h"
#include "platform/media_player.h"

namespace vardex {

/// Plays a sound. Frames that come while it is playing change nothing, unless the user has chosen
/// another one. Between the alarms, the sound card is free for others, and may be unplugged.
class MediaDestination : public Destination {
public:
    explicit MediaDestination(const DestinationContext& context) : Destination(context) {}

protected:
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    std::optional<Milliseconds> idle() override;
    void onSettingsApplied() override { watch_.forget(); }
    void deactivate() override;
    void onThreadEnd() override { player_.reset(); }

private:
    /// If it fails, the user is told, as of an e-mail that cannot be sent.
    void report(bool isPlayed);

    SendingWatch watch_;
    std::unique_ptr<MediaPlayer> player_;
    String source_, path_;  ///< of the last alarm
};

}  // namespace vardex
